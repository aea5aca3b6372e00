import type { PrintColumn, PrintTotal, ReportPrintModel } from './print-model';

// A report as texts: what paper and workbook have in common.

interface RowPlace {
  breakBefore: boolean;
  /** Rows that stand deeper than the one before them belong to it. */
  depth: number;
  /** What belongs to it began in the document before this one. */
  isContinued: boolean;
}

export type TableRow = RowPlace &
  (
    | {
        kind: 'line';
        values: string[];
        details: string[] | null;
        /** What a page calls it that goes on with its parts; without it, as the column of labels does. */
        name: string | undefined;
      }
    | { kind: 'heading'; label: string }
    | {
        kind: 'group';
        label: string;
        values: string[];
        /** Adds up the lines above it, and stays on their page. */
        closes: boolean;
      }
  );

export interface TableTotal {
  label: string;
  values: string[];
  isSigned: boolean;
}

export interface PrintedTable {
  columns: PrintColumn[];
  /** Where the labels of groups and totals stand; -1 when no column fills the width left over. */
  labelColumn: number;
  rows: TableRow[];
  totals: TableTotal[];
}

type Purpose = 'print' | 'export';

const ROWS_A_STEP = 500;

/** Writes the rows out in steps that tell how many are done: a long report is made ready while the page is in use. */
export function* reportTable(model: ReportPrintModel, purpose: Purpose): Generator<number, PrintedTable> {
  const isGroup = (row: unknown) => model.groupLabel?.(row) !== undefined;
  const columns = model.columns.filter(column => {
    if (column.exportOnly && purpose === 'print') return false;
    return column.kind === 'figure' || column.fill || hasText(column, model.rows, isGroup);
  });
  const rows: TableRow[] = [];
  for (const [index, row] of model.rows.entries()) {
    if (index > 0 && index % ROWS_A_STEP === 0) yield index;
    rows.push(tableRow(model, columns, row, index, purpose));
  }
  markClosing(rows);
  keepHeadings(rows);
  return {
    columns,
    labelColumn: columns.findIndex(column => column.fill),
    rows,
    totals: (model.totals ?? []).map(total => tableTotal(total, columns)),
  };
}

/** A column of texts that is blank on every line takes no room. */
function hasText(column: PrintColumn, rows: readonly unknown[], isGroup: (row: unknown) => boolean): boolean {
  return rows.some(row => !isGroup(row) && column.value(row).trim() !== '');
}

function tableRow(
  model: ReportPrintModel,
  columns: readonly PrintColumn[],
  row: unknown,
  index: number,
  purpose: Purpose,
): TableRow {
  const label = model.groupLabel?.(row);
  const place: RowPlace = {
    breakBefore: model.breakBefore?.(row, index) ?? false,
    // Lines as deep as the heading before them belong to it, too.
    depth: 2 * (model.depth?.(row) ?? 0) - Number(label !== undefined),
    isContinued: false,
  };
  if (label !== undefined && model.groupWide?.(row)) return { kind: 'heading', label, ...place };

  const exported = (column: PrintColumn) => (purpose === 'export' ? column.exportValue?.(row) : undefined);
  const values = columns.map(column => exported(column) ?? column.value(row));
  if (label !== undefined) return { kind: 'group', label, values, closes: false, ...place };

  const hasDetails = columns.some(column => column.detail && !(purpose === 'export' && column.exportValue));
  const detail = (column: PrintColumn) =>
    exported(column) === undefined ? (column.detail?.(row) ?? '') : '';
  const details = hasDetails ? columns.map(detail) : null;
  return { kind: 'line', values, details, name: model.nameOfLine?.(row), ...place };
}

/** Whether the next row belongs to this one. */
export function isHeading(rows: readonly TableRow[], place: number): boolean {
  return (rows[place + 1]?.depth ?? Number.NEGATIVE_INFINITY) > (rows[place]?.depth ?? 0);
}

/** A group's figures stand over its lines in some reports, and under them in others, as wherever there are headings. */
function markClosing(rows: readonly TableRow[]): void {
  let hasHeading = false;
  for (const [index, row] of rows.entries()) {
    hasHeading ||= row.kind === 'heading';
    const above = rows[index - 1];
    const endsLines = above?.kind === 'line' || (above?.kind === 'group' && above.closes);
    if (row.kind !== 'group' || !endsLines) continue;
    row.closes = hasHeading || !isHeading(rows, index);
    if (row.closes) row.depth = above.depth;
  }
}

/** Where a new page is asked for, the headings over its first row go there, too. */
function keepHeadings(rows: readonly TableRow[]): void {
  for (let index = rows.length - 1; index > 0; index -= 1) {
    const [above, row] = [rows[index - 1], rows[index]];
    if (!above || !row?.breakBefore || !isHeading(rows, index - 1)) continue;
    row.breakBefore = false;
    above.breakBefore = index > 1;
  }
}

function tableTotal(total: PrintTotal, columns: readonly PrintColumn[]): TableTotal {
  const { label, values, isSigned = false } = total;
  return { label, values: columns.map(column => values[column.key] ?? ''), isSigned };
}
