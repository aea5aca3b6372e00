/*
 * Lays out plain records as a sheet with one bold row of keys, which stays in place and is
 * repeated in print, and one row for each record in the order of the keys.
 */
import { sheetName, type WorkbookSheet } from './report-sheet';

const LEAST_WIDTH = 8;
const MOST_WIDTH = 40;

export type RecordValue = string | number | null | undefined;

/** Plain records under their keys, as a list that the engine hands over. */
export function recordSheet(
  name: string,
  keys: readonly string[],
  records: readonly Readonly<Record<string, RecordValue>>[],
): WorkbookSheet {
  const titles = keys.map(key => ({ value: key, type: String, fontWeight: 'bold' }) as const);
  const rows = records.map(record => keys.map(key => recordCell(record[key])));
  const widths = keys.map(key => {
    const longest = records.reduce((most, record) => Math.max(most, String(record[key] ?? '').length), 0);
    // A key of 6 characters with a longest value of 12 gives max(8, 8, 13) = 13.
    return Math.min(MOST_WIDTH, Math.max(LEAST_WIDTH, key.length + 2, longest + 1));
  });
  return { name: sheetName(name), rows: [titles, ...rows], widths, frozenRows: 1, repeatedRows: 1 };
}

function recordCell(value: RecordValue) {
  // Zero stays a figure, while NaN and the infinities leave the cell empty, as an empty text does
  // below.
  if (typeof value === 'number') return Number.isFinite(value) ? { value, type: Number } : null;
  return value ? { value, type: String } : null;
}
