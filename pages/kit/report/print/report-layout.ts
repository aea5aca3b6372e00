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
  return yield* layOutColumns({ ...model, ...table, choices: [...(model.choices ?? []), note] }, font);
}

function* layOutColumns(
  model: ReportPrintModel,
  font: PrintFont | undefined,
): Generator<number, ReportLayout> {
  const table = yield* reportTable(model, 'print');
  yield table.rows.length;
  const columns = table.columns.map((column, index) => ({ column, values: columnTexts(table, index) }));
  return { model, table, fit: fitPrintColumns(columns, font), font };
}

/** All that a column holds, groups and totals included; a label counts where it stands. */
function columnTexts({ rows, totals, labelColumn }: PrintedTable, index: number): string[] {
  const holdsLabels = index === Math.max(0, labelColumn);
  const texts: string[] = [];
  for (const row of rows) {
    if (row.kind === 'line') texts.push(row.values[index] ?? '');
    else if (row.kind === 'group') texts.push(holdsLabels ? row.label : (row.values[index] ?? ''));
  }
  for (const { label, values } of totals) {
    // A sentence alone has the room of all columns.
    if (values.some(Boolean)) texts.push(holdsLabels ? label : (values[index] ?? ''));
  }
  return texts;
}
