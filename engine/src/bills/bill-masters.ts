import type { StockBatch } from '@zarvo/bill-model/bill-line';
import type { LineType } from '@zarvo/native-contract/books/document-fields';
import { type BooksDatabase, rows } from '@zarvo/service/database';

/** What a bill needs to know of an item or charge. */
export interface LineMaster {
  entry_type: LineType;
  category: string;
  hsn: string;
  /** Where a charge is posted to; none for the book's own account. */
  posting_account: string | null;
  batches: StockBatch[];
}

export function lineMasters(database: BooksDatabase, products: readonly string[]): Map<string, LineMaster> {
  const ids = JSON.stringify(products);
  const found = rows<Omit<LineMaster, 'batches'> & { id: string }>(
    database,
    `SELECT item.id, item.entry_type, coalesce(product.category, '') AS category,
       coalesce(product.hsn, item.hsn) AS hsn, item.posting_account
     FROM stock item LEFT JOIN stock_groups product ON product.id = item."group"
     WHERE item.id IN (SELECT value FROM json_each(?))`,
    ids,
  );
  const masters = new Map(found.map(({ id, ...master }) => [id, { ...master, batches: [] as StockBatch[] }]));
  // A bill is never refused for lack of stock, so nobody asks how much a batch has.
  const batches = rows<StockBatch & { item: string }>(
    database,
    `SELECT item, id, number, manufacturing_date, expiry_date, 0 AS closing_stock FROM stock_batches
     WHERE item IN (SELECT value FROM json_each(?))`,
    ids,
  );
  for (const { item, ...batch } of batches) masters.get(item)?.batches.push(batch);
  return masters;
}
