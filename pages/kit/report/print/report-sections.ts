import { isHeading, type TableRow } from './report-table';

// A page that begins in the middle of a party's, a day's or an item's rows has to say whose they are.

const ROWS_A_PIECE = 250;

interface RowPlaces {
  /** Its place among the report's rows. */
  start: number;
  end: number;
}

/** Rows that are drawn at once. */
export interface RowPiece extends RowPlaces {
  kind: 'rows';
  rows: readonly TableRow[];
}

/** A row with those that belong to it; it is named again on each page on which they go on. */
export interface ReportSection extends RowPlaces {
  kind: 'section';
  heading: TableRow;
  parts: readonly ReportPart[];
}

export type ReportPart = RowPiece | ReportSection;

/** The sections of a report with those inside them, and between them the rows that stand by themselves. */
export function reportParts(rows: readonly TableRow[], start = 0, end = rows.length): ReportPart[] {
  const parts: ReportPart[] = [];
  let plain = start;
  for (let place = start; place < end; ) {
    const heading = rows[place];
    const behind = endOfSection(rows, place, end);
    // No page parts a heading from its first row, so that one alone never goes on elsewhere.
    if (heading && (behind > place + 2 || heading.isContinued)) {
      parts.push(...pieces(rows, plain, place));
      const within = reportParts(rows, place + 1, behind);
      parts.push({ kind: 'section', start: place, end: behind, heading, parts: within });
      plain = behind;
    }
    place = behind;
  }
  return [...parts, ...pieces(rows, plain, end)];
}

/** The rows that this one belongs to, the outermost first. */
export function headingsOver(rows: readonly TableRow[], place: number): TableRow[] {
  const headings: TableRow[] = [];
  let depth = rows[place]?.depth ?? 0;
  for (const row of rows.slice(0, place).reverse()) {
    if (row.depth >= depth) continue;
    headings.unshift(row);
    depth = row.depth;
  }
  return headings;
}

function endOfSection(rows: readonly TableRow[], place: number, end: number): number {
  const depth = rows[place]?.depth ?? 0;
  let behind = place + 1;
  while (behind < end && (rows[behind]?.depth ?? 0) > depth) behind += 1;
  return behind;
}

function pieces(rows: readonly TableRow[], start: number, end: number): RowPiece[] {
  const list: RowPiece[] = [];
  for (let place = start; place < end; ) {
    let behind = Math.min(end, place + ROWS_A_PIECE);
    while (behind < end && isHeading(rows, behind - 1)) behind += 1;
    list.push({ kind: 'rows', start: place, end: behind, rows: rows.slice(place, behind) });
    place = behind;
  }
  return list;
}
