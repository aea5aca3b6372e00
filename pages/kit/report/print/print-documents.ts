import type { ReportLayout } from './report-layout';
import { headingsOver } from './report-sections';
import { isHeading, type TableRow } from './report-table';

/** The host takes documents of up to 8 MiB, and a cell with its text comes to some 50 bytes. */
const MOST_CELLS = 120_000;
/** A report's own heading, style sheet and closing words. */
const HEADING_CELLS = 200;
/** A heading comes with a table of its own, and with what names it on the pages after its first one. */
const ROWS_OF_A_HEADING = 4;

/** What goes to the printer at once: reports too long for one document are cut into several. */
export function printDocuments(layouts: readonly ReportLayout[], mostCells = MOST_CELLS): ReportLayout[][] {
  const documents: ReportLayout[][] = [];
  let room = 0;
  for (const layout of layouts.flatMap(whole => cutLayout(whole, mostCells))) {
    const cells = HEADING_CELLS + cellsOf(layout, layout.table.rows);
    const document = documents.at(-1);
    if (document && cells <= room) document.push(layout);
    else {
      documents.push([layout]);
      room = mostCells;
    }
    room -= cells;
  }
  return documents;
}

function cutLayout(layout: ReportLayout, mostCells: number): ReportLayout[] {
  const { model, table } = layout;
  const parts: ReportLayout[] = [];
  let start = 0;
  for (let limit = endOfPart(layout, 0, mostCells); limit < table.rows.length; ) {
    const end = cutBefore(layout, start, limit);
    parts.push({
      ...layout,
      model: { ...model, after: null },
      table: { ...table, rows: partOf(layout, start, end), totals: [] },
    });
    start = end;
    limit = endOfPart(layout, start, mostCells);
  }
  if (!start) return [layout];
  return [...parts, { ...layout, table: { ...table, rows: partOf(layout, start) } }];
}

function cellsOf({ table }: ReportLayout, rows: readonly TableRow[]): number {
  const rowsDrawn = (place: number) => (isHeading(rows, place) ? ROWS_OF_A_HEADING : 1);
  return table.columns.length * rows.reduce((sum, _, place) => sum + rowsDrawn(place), 0);
}

/** The first row that has no room in the document which begins at `start`. */
function endOfPart(layout: ReportLayout, start: number, mostCells: number): number {
  const { rows } = layout.table;
  let cells = 0;
  for (let place = start; place < rows.length; place += 1) {
    cells += layout.table.columns.length * (isHeading(rows, place) ? ROWS_OF_A_HEADING : 1);
    if (cells <= mostCells || place === start) continue;
    let end = place;
    // No document ends with headings alone.
    while (end > start + 1 && isHeading(rows, end - 1)) end -= 1;
    return end;
  }
  return rows.length;
}

/** The last row up to the limit that may begin a document; the limit itself where a single part is longer. */
function cutBefore({ model }: ReportLayout, start: number, limit: number): number {
  if (!model.beginsPart) return limit;
  for (let row = limit; row > start; row -= 1) if (model.beginsPart(model.rows[row])) return row;
  return limit;
}

/** The first row stands on a new page in any case; to ask for one would leave the page before it empty. */
function partOf({ table }: ReportLayout, start: number, end?: number): TableRow[] {
  const [first, ...others] = table.rows.slice(start, end);
  if (!first) return [];
  const continued = headingsOver(table.rows, start).map(row => ({
    ...row,
    breakBefore: false,
    isContinued: true,
  }));
  return [...continued, { ...first, breakBefore: false }, ...others];
}
