import { type BillLine, isItemLine, lineUnits } from '@zarvo/bill-model/bill-line';
import { meantBatch } from '@zarvo/bill-model/line-batches';
import { Refusal } from '@zarvo/service/refusal';
import { parseBatchDate } from '@zarvo/values/batch-dates';
import { joinBatch } from '../documents/item-batch';
import type { Change } from '../writing/change';

/** Gives a line with goods its batch: the chosen one, the one with the typed number and dates, or a new one. */
export function withBatch<Line extends BillLine>(change: Change, line: Line): Line {
  if (!isItemLine(line)) return { ...line, batch_id: '' };
  // An amount without units moves no goods, so it needs no batch of its own.
  if (!line.batch_id && !lineUnits(line)) return line;
  // The page's own list may be older than the batch.
  const chosen = line.batch_id
    ? line.batches.find(({ id }) => id === line.batch_id)
    : line.batch_number.trim() && meantBatch(line.batches, line);
  if (chosen) {
    const { id, number, manufacturing_date, expiry_date } = chosen;
    return {
      ...line,
      batch_id: id,
      batch_number: number,
      manufactured: manufacturing_date,
      expiry: expiry_date,
    };
  }
  if (line.batch_id) {
    throw new Refusal(400, `${line.name}: this batch was deleted meanwhile. Choose another.`);
  }
  const { id, number, manufactured, expiry } = joinBatch(change, line.product_id, {
    number: line.batch_number,
    manufactured: parseBatchDate(line.manufactured),
    expiry: parseBatchDate(line.expiry),
  });
  return { ...line, batch_id: id, batch_number: number, manufactured, expiry };
}
