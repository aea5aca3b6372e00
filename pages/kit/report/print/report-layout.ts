/*
 * Turns a report model into a table with fitted column widths and type size, as a generator whose
 * caller decides how fast the steps run. The table is built first, since the fit measures its
 * finished texts, and a model with a narrower form may go through both steps twice.
 */
import { fitPrintColumns, LEAST_READABLE, type PrintFit, type PrintFont } from './fit-columns';
import type { ReportPrintModel } from './print-model';
import { type PrintedTable, reportTable } from './report-table';

/** A report ready to be drawn on paper. */
export interface ReportLayout {
  model: ReportPrintModel;
  table: PrintedTable;
  fit: PrintFit;
  font: PrintFont | undefined;
}

export function* layOutReport(
  model: ReportPrintModel,
  font: PrintFont | undefined,
): Generator<number, ReportLayout> {
  const layout = yield* layOutColumns(model, font);
  if (!model.narrower || layout.fit.fontSize >= LEAST_READABLE) return layout;
  const { note, ...table } = model.narrower;
  // Spread after the model, the narrower columns and totals replace its own while the rows stay.
  // This second result is final, even if its type is still too small.
  return yield* layOutColumns({ ...model, ...table, choices: [...(model.choices ?? []), note] }, font);
}

function* layOutColumns(
  model: ReportPrintModel,
  font: PrintFont | undefined,
): Generator<number, ReportLayout> {
  const table = yield* reportTable(model, 'print');
  yield table.rows.length;
  const columns = table.columns.map((column, index) => ({
    column,
    values: columnTexts(table, index),
    labels: index === Math.max(0, table.labelColumn) ? labelsOf(table) : [],
  }));
  return { model, table, fit: fitPrintColumns(columns, font), font };
}

/** What a column holds, the figures of groups and totals included. */
function columnTexts({ rows, totals, labelColumn }: PrintedTable, index: number): string[] {
  // Without a label column the index is negative, and labels stand in the first column. There a
  // group or total shows its label instead of a value, so its value must not widen the column.
  const holdsLabels = index === Math.max(0, labelColumn);
  const texts: string[] = [];
  for (const row of rows) {
    if (row.kind === 'line' || (row.kind === 'group' && !holdsLabels)) texts.push(row.values[index] ?? '');
  }
  if (!holdsLabels) for (const { values } of totals) texts.push(values[index] ?? '');
  return texts;
}

function labelsOf({ rows, totals }: PrintedTable): string[] {
  const labels = rows.flatMap(row => (row.kind === 'group' ? [row.label] : []));
  // A sentence alone has the room of all columns.
  return [...labels, ...totals.flatMap(({ label, values }) => (values.some(Boolean) ? [label] : []))];
}
