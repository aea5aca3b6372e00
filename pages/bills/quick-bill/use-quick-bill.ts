import { useQuery } from '@tanstack/react-query';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { NEW_QUICK_BILL } from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { useMemo, useState } from 'react';
import { refSeriesQuery } from '~/runtime/books/list-records';
import { loadError } from '~/runtime/books/load-error';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { useWorkingDate } from '~/runtime/working-date';
import { itemMastersQuery } from '~/stock/stock-queries';
import { useGodowns } from '../bill-entry/use-godowns';
import { quickBillBooks, quickBillQuery } from '../quick-bill-books';
import { transactionTypesQuery } from '../transaction-types';
import type { QuickBillEntry } from './lines';
import { BLANK_QUICK_BILL, quickBill, withPayment } from './quick-bill';

const NOTHING: readonly never[] = [];

/** The bill under entry, made of what was typed and of the newest books. */
export function useQuickBill() {
  const setupQuery = useQuery(quickBillQuery);
  const items = useQuery(itemMastersQuery);
  const types = useQuery(transactionTypesQuery);
  const series = useQuery(refSeriesQuery);
  const { godowns, ...godownStock } = useGodowns('');
  const { data: company, isPending: awaitsCompany } = useCompanyInfo();
  const today = useWorkingDate();
  const [typed, setTyped] = useState(BLANK_QUICK_BILL);

  const { data: setup = NEW_QUICK_BILL } = setupQuery;
  const companyState = company?.map.get('state_code') ?? '';
  const masters = useMemo(
    () => new Map<string, StockItem>(items.data?.map(item => [item.id, item])),
    [items.data],
  );
  const books = useMemo(
    () => quickBillBooks(series.data ?? NOTHING, types.data ?? NOTHING),
    [series.data, types.data],
  );
  const bill = useMemo(
    () => quickBill(typed, { setup, masters, godowns, books, companyState, today }),
    [typed, setup, masters, godowns, books, companyState, today],
  );
  const queries = [setupQuery, items, types, series];
  return {
    typed,
    bill,
    setup,
    masters,
    books,
    companyState,
    today,
    selfDetails: company?.map.get('self_details_id') ?? '',
    isLoaded: !awaitsCompany && queries.every(({ data }) => data !== undefined) && !godownStock.isPending,
    error: loadError(queries),
    change: (patch: Partial<typeof typed>) => setTyped(before => ({ ...before, ...patch })),
    choosePayment: (payment: typeof typed.payment) => setTyped(before => withPayment(before, payment)),
    /** Changes the units of an item. Its rate is kept from then on, whatever the item costs in the books. */
    changeUnits: ({ product, rate }: QuickBillEntry, units: number) =>
      setTyped(before => ({
        ...before,
        units: new Map(before.units).set(product, units),
        rates: new Map([[product, rate], ...before.rates]),
      })),
    changeRate: (product: string, rate: number) =>
      setTyped(before => ({ ...before, rates: new Map(before.rates).set(product, rate) })),
    /** Begins the next customer's bill, in the same book. */
    startOver: () => setTyped(({ book }) => ({ ...BLANK_QUICK_BILL, book })),
  };
}
