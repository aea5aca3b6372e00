import { useQuery } from '@tanstack/react-query';
import { type BillGodowns, godownStockMap } from '@zarvo/bill-model/line-godowns';
import { readGodownStock } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { useMemo } from 'react';
import { booksQuery } from '~/runtime/books/call-books';

/** The godowns with what lies in them beside the saved bill's own goods; none where the books keep none. */
export function useGodowns(savedId: string): { godowns: BillGodowns | undefined; isPending: boolean } {
  const { data, isPending } = useQuery(booksQuery(readGodownStock, { query: { exclude_invoice: savedId } }));
  const stock = data?.data;
  const godowns = useMemo(
    () => (stock?.locations.length ? { stock, map: godownStockMap(stock) } : undefined),
    [stock],
  );
  return { godowns, isPending };
}
