import type { TableRow } from './report-table';

// A page that begins in the middle of a party's or an item's lines has to say whose they are.

const ROWS_A_PIECE = 250;

export type HeadingRow = Exclude<TableRow, { kind: 'line' }>;

export interface ReportSection {
  /** Its place among the report's rows. */
  start: number;
  /** Stands again over the lines that go on on the next page. */
  heading: HeadingRow | null;
  /** The rows, in pieces that are drawn at once. */
  pieces: readonly (readonly TableRow[])[];
}

/** Each heading with the lines under it; rows that have none stand by themselves. */
export function reportSections(rows: readonly TableRow[]): ReportSection[] {
  const starts = rows.flatMap((row, place) => (place === 0 || isHeading(row) ? [place] : []));
  return starts.map((start, index) => {
    const end = starts[index + 1] ?? rows.length;
    const first = rows[start];
    const heading = first && isHeading(first) && end > start + 1 ? first : null;
    const pieces: TableRow[][] = [];
    for (let piece = heading ? start + 1 : start; piece < end; piece += ROWS_A_PIECE) {
      pieces.push(rows.slice(piece, Math.min(end, piece + ROWS_A_PIECE)));
    }
    return { start, heading, pieces };
  });
}

export function isHeading(row: TableRow): row is HeadingRow {
  return row.kind === 'heading' ? !row.isWithin : row.kind === 'group' && !row.closes;
}

/** How many pieces of a section stand among the first rows of its report. */
export function piecesWithin({ start, pieces }: ReportSection, rows: number): number {
  return Math.min(pieces.length, Math.ceil((rows - start) / ROWS_A_PIECE));
}
