/*
 * Builds a goods movement for tests by laying fixed values over a blank receipt and the caller's
 * changes over both, so what the caller gives wins.
 */
import type { ListedInventoryMovement } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { blankReceipt } from '~/stock/goods-movements/model';

/** Ten units that came without their bill. */
export function goodsEntry(changes: Partial<ListedInventoryMovement> = {}): ListedInventoryMovement {
  return {
    ...blankReceipt('item', undefined),
    id: 'goods',
    business_purpose: '',
    movement_date: '2026-05-02',
    quantity_change: 10,
    price_tax_basis: 'exclusive',
    pending_quantity: 10,
    ...changes,
  };
}
