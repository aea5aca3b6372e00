import type { PrintColumn, PrintTotal, ReportPrintModel } from './print-model';

// A report as texts: what paper and workbook have in common.

export type TableRow =
  | { kind: 'line'; values: string[]; details: string[] | null; breakBefore: boolean }
  | {
      kind: 'heading';
      label: string;
      breakBefore: boolean;
      isContinued: boolean;
      /** Stands among the lines of the heading before it. */
      isWithin: boolean;
    }
  | {
      kind: 'group';
      label: string;
      values: string[];
      breakBefore: boolean;
      /** Its lines began in the document before this one. */
      isContinued: boolean;
      /** Adds up the lines above it, and stays on their page. */
      closes: boolean;
    };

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
  const breakBefore = model.breakBefore?.(row, index) ?? false;
  const label = model.groupLabel?.(row);
  if (label !== undefined && model.groupWide?.(row)) {
    const isWithin = model.isWithinHeading?.(row) ?? false;
    return { kind: 'heading', label, breakBefore, isContinued: false, isWithin };
  }

  const exported = (column: PrintColumn) => (purpose === 'export' ? column.exportValue?.(row) : undefined);
  const values = columns.map(column => exported(column) ?? column.value(row));
  if (label !== undefined) {
    return { kind: 'group', label, values, breakBefore, isContinued: false, closes: false };
  }

  const hasDetails = columns.some(column => column.detail && !(purpose === 'export' && column.exportValue));
  const detail = (column: PrintColumn) =>
    exported(column) === undefined ? (column.detail?.(row) ?? '') : '';
  return { kind: 'line', values, details: hasDetails ? columns.map(detail) : null, breakBefore };
}

/** A group's figures stand over its lines in some reports, and under them in others, as wherever there are headings. */
function markClosing(rows: readonly TableRow[]): void {
  let hasHeading = false;
  for (const [index, row] of rows.entries()) {
    hasHeading ||= row.kind === 'heading';
    const above = rows[index - 1];
    const endsLines = above?.kind === 'line' || (above?.kind === 'group' && above.closes);
    if (row.kind === 'group') row.closes = endsLines && (hasHeading || rows[index + 1]?.kind !== 'line');
  }
}

function tableTotal(total: PrintTotal, columns: readonly PrintColumn[]): TableTotal {
  const { label, values, isSigned = false } = total;
  return { label, values: columns.map(column => values[column.key] ?? ''), isSigned };
}
