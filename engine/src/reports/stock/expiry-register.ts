/*
 * Lists the batches on the item lines of purchase bills in a period, and adds each item's name
 * from a map, since the query gives only its id.
 */
import type { ExpiryRow } from '@zarvo/native-contract/books/reports/stock/expiry-register';
import type { BooksDatabase } from '@zarvo/service/database';
import { billLines } from '../../figures/bill-lines';
import { itemsByName } from '../../figures/items-by-name';
import type { Period } from '../../figures/year-bounds';

/** Every batch that was bought, as its bill has it, whether any of it is left or not. */
export function expiryRegister(database: BooksDatabase, period: Period, category = ''): ExpiryRow[] {
  const names = new Map(itemsByName(database).map(({ id, name }) => [id, name]));
  // Lines without a batch number are left out, and an empty category takes all items. The first
  // sort term is 0 for a dated batch and 1 for one without expiry, which puts the latter last.
  const batches = billLines<Omit<ExpiryRow, 'item_name'>>(
    database,
    { types: ['PIN'], period },
    'invoice AS invoice_id, product_id AS item_id, batch_number, manufactured, expiry',
    `AND line_type = 'ITEM' AND batch_number <> '' AND (@category = '' OR item_category = @category)
     ORDER BY expiry = '', expiry, date, entry, position`,
    { category },
  );
  return batches.map(batch => ({ ...batch, item_name: names.get(batch.item_id) ?? '' }));
}
