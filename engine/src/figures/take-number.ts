import { row, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import type { Change } from '../writing/change';

export interface DocumentNumber {
  series: string;
  series_number: number;
  /** The series' text followed by the number; documents of a party keep the party's own beside it. */
  number: string;
}

/** Takes the next number of a series, inside the transaction that saves the document. */
export function takeNumber(change: Change, seriesId: string): DocumentNumber {
  const found = row<{ series: string; current_number: number }>(
    change.database,
    'SELECT series, current_number FROM document_series WHERE id = ?',
    seriesId,
  );
  if (!found) throw new Refusal(400, 'This book was deleted meanwhile. Choose another.');
  change.update('document_series', seriesId, { current_number: found.current_number + 1 });
  return {
    series: found.series,
    series_number: found.current_number,
    number: `${found.series}${found.current_number}`,
  };
}

/** The next document of all kinds: documents of one day stand in this order everywhere. */
export function takeEntry(change: Change): number {
  const last = value(
    change.database,
    `SELECT max(
       (SELECT coalesce(max(entry), 0) FROM invoice_master),
       (SELECT coalesce(max(entry), 0) FROM journal_master),
       (SELECT coalesce(max(entry), 0) FROM inventory_movements),
       (SELECT coalesce(max(entry), 0) FROM stock_adjustments))`,
  );
  return Number(last) + 1;
}
