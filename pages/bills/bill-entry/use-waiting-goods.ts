import { useQuery } from '@tanstack/react-query';
import { isInwardType, roundQuantity } from '@zarvo/bill-model/bill-line';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import {
  type ListedInventoryMovement,
  listInventoryMovements,
} from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { useMemo } from 'react';
import { booksQuery } from '~/runtime/books/call-books';

const NO_GOODS: readonly ListedInventoryMovement[] = [];

/** Units by item that came from the supplier before their bill. Forgotten on it, they count twice. */
export function useWaitingGoods(docType: BillType, supplier: string): ReadonlyMap<string, number> {
  const { data } = useQuery({
    ...booksQuery(listInventoryMovements, { query: { unbilled_of: supplier } }),
    enabled: isInwardType(docType) && supplier !== '',
  });
  const goods = data?.data ?? NO_GOODS;
  return useMemo(() => {
    const units = new Map<string, number>();
    for (const { movement_type, product, pending_quantity } of goods) {
      if (movement_type !== 'receipt') continue;
      units.set(product, roundQuantity((units.get(product) ?? 0) + pending_quantity));
    }
    return units;
  }, [goods]);
}
