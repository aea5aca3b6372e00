/*
 * Selects the goods movements of a period that have the asked purpose and still have units to be
 * billed, and values those units at the quoted price. Fully billed movements drop out, and so
 * would a negative remainder.
 */
import type { PendingDeliveryNote } from '@zarvo/native-contract/books/reports/goods/pending-delivery-notes';
import type { BooksDatabase } from '@zarvo/service/database';
import { rupees, thousandths, worth } from '../../figures/amounts';
import type { Period } from '../../figures/year-bounds';
import { listMovements } from '../../goods-movements/list-movements';

/** The received or delivered goods of which some units are on no bill yet, by day. */
export function pendingDeliveryNotes(
  database: BooksDatabase,
  { start, end }: Period,
  purpose: string,
): PendingDeliveryNote[] {
  // The pending quantity arrives in units and is shown so, but `worth` takes thousandths: 2.5
  // units go into it as 2500. Only the open part is valued, not the whole movement.
  return listMovements(database, { from: start, to: end, product: '' })
    .filter(goods => goods.business_purpose === purpose && goods.pending_quantity > 0)
    .map(goods => ({
      id: goods.id,
      business_purpose: goods.business_purpose,
      account_id: goods.party_account,
      account_name: goods.party_name,
      item_id: goods.product,
      item_name: goods.item_name,
      date: goods.movement_date,
      document_reference: goods.document_reference,
      reference: goods.reference,
      sku: goods.sku,
      pending_quantity: goods.pending_quantity,
      quoted_unit_price: goods.quoted_unit_price,
      pending_value: rupees(worth(goods.quoted_unit_price, thousandths(goods.pending_quantity))),
    }));
}
