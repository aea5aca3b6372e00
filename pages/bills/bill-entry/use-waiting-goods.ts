import { useQuery } from '@tanstack/react-query';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import {
  type ListedInventoryMovement,
  listInventoryMovements,
} from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { groupBy } from '@zarvo/values/group-by';
import { useMemo } from 'react';
import { booksQuery } from '~/runtime/books/call-books';

const NO_GOODS: readonly ListedInventoryMovement[] = [];

/** Delivery notes by item. */
export type WaitingGoods = ReadonlyMap<string, readonly ListedInventoryMovement[]>;

/**
 * The goods that came from the supplier, or from nobody named, before their bill. A purchase that forgets them counts
 * them twice.
 */
export function useWaitingGoods(docType: BillType, supplier: string): WaitingGoods {
  const isPurchase = docType === 'PIN';
  const { data } = useQuery({
    ...booksQuery(listInventoryMovements, { query: { unbilled_of: supplier || 'nobody' } }),
    enabled: isPurchase,
  });
  // The answer for a purchase may still be there after the bill has become another kind.
  const goods = (isPurchase && data?.data) || NO_GOODS;
  return useMemo(() => groupBy(goods.filter(isReceipt), ({ product }) => product), [goods]);
}

function isReceipt({ movement_type }: ListedInventoryMovement): boolean {
  return movement_type === 'receipt';
}
