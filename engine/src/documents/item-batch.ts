import type { StockBatch } from '@zarvo/bill-model/bill-line';
import { meantBatch } from '@zarvo/bill-model/line-batches';
import { type BooksDatabase, row, rows, value, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { batchDatesWithoutNumberError, parseBatchDate } from '@zarvo/values/batch-dates';
import { plainBatch } from '../journals/plain-batch';
import type { Change } from '../writing/change';

export interface BatchDetails {
  number: string;
  /** YYYY-MM-DD, or empty. */
  manufactured: string;
  expiry: string;
}

export interface ItemBatch extends BatchDetails {
  id: string;
}

/** The item's batch with this number and these dates, made when there is none yet. */
export function joinBatch(change: Change, item: string, details: BatchDetails): ItemBatch {
  const { manufactured, expiry } = details;
  const number = details.number.trim();
  if (!number) {
    const problem = batchDatesWithoutNumberError(number, manufactured, expiry);
    if (problem) throw new Refusal(400, problem);
    return { id: plainBatch(change, item), number, manufactured, expiry };
  }
  const known = findBatch(change.database, item, { number, manufactured, expiry });
  if (known) return known;
  const row = { item, number, manufacturing_date: manufactured, expiry_date: expiry };
  return { id: change.insert('stock_batches', row), number, manufactured, expiry };
}

/**
 * Number and dates of a typed batch: those of the item's known one that they mean, if there is any. `except` is a batch
 * that they can't mean, since they are to correct it.
 */
export function meantDetails(
  database: BooksDatabase,
  item: string,
  typed: BatchDetails,
  except = '',
): BatchDetails {
  const batches = rows<StockBatch>(
    database,
    `SELECT id, number, manufacturing_date, expiry_date, 0 AS closing_stock FROM stock_batches
     WHERE item = ? AND number <> '' AND id <> ?`,
    item,
    except,
  );
  const { number: batch_number, manufactured, expiry } = typed;
  const known = meantBatch(batches, { batch_number, manufactured, expiry });
  if (known) {
    return { number: known.number, manufactured: known.manufacturing_date, expiry: known.expiry_date };
  }
  return {
    number: batch_number.trim(),
    manufactured: parseBatchDate(manufactured),
    expiry: parseBatchDate(expiry),
  };
}

/** The batch that was chosen for goods moved by hand; none where nothing was chosen. */
export function chosenBatch(change: Change, item: string, batch: string): string | undefined {
  if (value(change.database, 'SELECT entry_type FROM stock WHERE id = ?', item) !== 'ITEM') {
    throw new Refusal(400, 'Choose a product.');
  }
  if (!batch) return undefined;
  const owner = value(change.database, 'SELECT item FROM stock_batches WHERE id = ?', batch);
  if (owner === item) return batch;
  throw new Refusal(400, 'This batch was deleted meanwhile. Choose another.');
}

export function readBatch(database: BooksDatabase, id: string): ItemBatch {
  const found = row<ItemBatch>(
    database,
    'SELECT id, number, manufacturing_date AS manufactured, expiry_date AS expiry FROM stock_batches WHERE id = ?',
    id,
  );
  if (!found) throw new Refusal(400, 'This batch was deleted meanwhile. Choose another.');
  return found;
}

/** Two batches with one number and one pair of dates are the same goods. */
export function findBatch(
  database: BooksDatabase,
  item: string,
  { number, manufactured, expiry }: BatchDetails,
): ItemBatch | undefined {
  return row<ItemBatch>(
    database,
    `SELECT id, number, manufacturing_date AS manufactured, expiry_date AS expiry FROM stock_batches
     WHERE item = ? AND number = ? COLLATE NOCASE AND manufacturing_date = ? AND expiry_date = ?
     ORDER BY number <> ?`,
    item,
    number,
    manufactured,
    expiry,
    number,
  );
}

/** Those that a bill's lines name. */
export function batchesOf(database: BooksDatabase, invoice: string): string[] {
  return values<string>(
    database,
    'SELECT DISTINCT batch_id FROM invoice_items WHERE invoice = ? AND batch_id IS NOT NULL',
    invoice,
  );
}

/**
 * A mistyped batch must not be offered for ever: one that nothing in the books names any more goes, unless an earlier
 * step of the change has removed it already.
 */
export function removeUnusedBatches(change: Change, batches: readonly string[]): void {
  const isUnused = `SELECT EXISTS (SELECT 1 FROM stock_batches WHERE id = @batch)
       AND NOT EXISTS (SELECT 1 FROM invoice_items WHERE batch_id = @batch)
       AND NOT EXISTS (SELECT 1 FROM stock_moves WHERE batch = @batch)
       AND NOT EXISTS (SELECT 1 FROM inventory_opening_lots WHERE batch = @batch)
       AND NOT EXISTS (SELECT 1 FROM inventory_movements WHERE stock_batch = @batch)
       AND NOT EXISTS (SELECT 1 FROM stock_adjustments WHERE stock_batch = @batch)`;
  for (const batch of batches) {
    if (value(change.database, isUnused, { batch })) change.delete('stock_batches', batch);
  }
}
