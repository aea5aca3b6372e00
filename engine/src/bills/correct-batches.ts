import { isItemLine, lineUnits } from '@zarvo/bill-model/bill-line';
import type { SavedInvoice, SavedInvoiceLine } from '@zarvo/native-contract/books/documents/saved-invoice';
import { parseBatchDate } from '@zarvo/values/batch-dates';
import { correctBatch, isReceivedElsewhere } from '../documents/correct-batch';
import type { BatchDetails } from '../documents/item-batch';
import type { Change } from '../writing/change';
import type { CheckedLine } from './check-bill';

/**
 * Corrects the batches that a purchase described wrongly. Where it alone received them, what was taken since was taken
 * from the corrected batch: a second one would hold all the goods, and the first less than none. Tells whether there
 * were any.
 */
export function correctBatches(change: Change, saved: SavedInvoice, lines: readonly CheckedLine[]): boolean {
  const goods = lines.filter(line => isItemLine(line) && lineUnits(line) > 0);
  const batches = new Set(saved.items.flatMap(({ batch_id }) => batch_id || []));
  let corrected = false;
  for (const batch of batches) {
    const received = saved.items.filter(({ batch_id }) => batch_id === batch);
    const item = received[0]?.product_id ?? '';
    const details = newDetails(batch, received, goods);
    if (!details || isReceivedElsewhere(change, batch, { invoice: saved.id })) continue;
    if (correctBatch(change, batch, item, details)) corrected = true;
  }
  return corrected;
}

/** What all lines that received the batch say of it by now; nothing when they disagree or one still names it. */
function newDetails(
  batch: string,
  received: readonly SavedInvoiceLine[],
  goods: readonly CheckedLine[],
): BatchDetails | undefined {
  if (goods.some(line => line.batch_id === batch)) return undefined;
  const items = new Map(received.map(({ id, product_id }) => [id, product_id]));
  const [details, ...others] = goods
    .filter(line => items.get(line.invoice_item_id) === line.product_id)
    .map(describedBatch);
  return details && others.every(other => isSame(other, details)) ? details : undefined;
}

function describedBatch(line: CheckedLine): BatchDetails {
  const chosen = line.batches.find(({ id }) => id === line.batch_id);
  if (chosen) {
    const { number, manufacturing_date, expiry_date } = chosen;
    return { number, manufactured: manufacturing_date, expiry: expiry_date };
  }
  return {
    number: line.batch_number.trim(),
    manufactured: parseBatchDate(line.manufactured),
    expiry: parseBatchDate(line.expiry),
  };
}

function isSame(a: BatchDetails, b: BatchDetails): boolean {
  return a.number === b.number && a.manufactured === b.manufactured && a.expiry === b.expiry;
}
