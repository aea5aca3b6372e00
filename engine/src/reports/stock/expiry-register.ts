import type { ExpiryRow } from '@zarvo/native-contract/books/reports/stock/expiry-register';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { billLines } from '../../figures/bill-lines';
import { itemsByName } from '../../figures/items-by-name';
import { type Period, yearBounds } from '../../figures/year-bounds';

type Batch = Omit<ExpiryRow, 'item_name'>;

/**
 * Every batch that was bought, as its bill has it, whether any of it is left or not. The year opened with those that were
 * bought before it.
 */
export function expiryRegister(database: BooksDatabase, period: Period, category = ''): ExpiryRow[] {
  const names = new Map(itemsByName(database).map(({ id, name }) => [id, name]));
  const bought = billLines<Batch>(
    database,
    { types: ['PIN'], period },
    'invoice AS invoice_id, product_id AS item_id, batch_number, manufactured, expiry',
    `AND line_type = 'ITEM' AND batch_number <> '' AND (@category = '' OR item_category = @category)
     ORDER BY date, entry, position`,
    { category },
  );
  const opened = period.start <= yearBounds(database).start ? openingBatches(database, category) : [];
  const lastDay = ({ expiry }: Batch) => Date.parse(expiry) || Infinity;
  return [...opened, ...bought]
    .map(batch => ({ ...batch, item_name: names.get(batch.item_id) ?? '' }))
    .sort((one, other) => lastDay(one) - lastDay(other) || 0);
}

function openingBatches(database: BooksDatabase, category: string): Batch[] {
  return rows<Batch>(
    database,
    `SELECT '' AS invoice_id, lot.item AS item_id, batch.number AS batch_number,
       batch.manufacturing_date AS manufactured, batch.expiry_date AS expiry
     FROM inventory_opening_lots lot JOIN stock_batches batch ON batch.id = lot.batch
     JOIN stock item ON item.id = lot.item JOIN stock_groups product ON product.id = item."group"
     WHERE batch.number <> '' AND lot.quantity > 0 AND (@category = '' OR product.category = @category)
     ORDER BY lot.item, lot.batch`,
    { category },
  );
}
