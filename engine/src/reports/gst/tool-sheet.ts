/*
 * Lays rows out as the cells of one spreadsheet sheet, from columns that each read a value from a
 * row. The values are read once, and both the totals and the typed cells are made from that grid
 * by place, so the order of columns must stay the same throughout.
 */
import { roundToPaise } from '@zarvo/values/rounding';
import type { CellObject } from 'write-excel-file/universal';

export interface ToolColumn<Row> {
  title: string;
  value(row: Row): string | number;
  kind?: 'date' | 'sum';
}

export interface ToolSheet {
  sheet: string;
  data: (CellObject | null)[][];
  columns: { width: number }[];
}

/** A title and totals in the first three rows, the headings in the fourth, then the lines. */
export function toolSheet<Row>(
  sheet: string,
  rows: readonly Row[],
  columns: readonly ToolColumn<NoInfer<Row>>[],
): ToolSheet {
  const bold = (value: string): CellObject => ({ value, type: String, fontWeight: 'bold' });
  const lines = rows.map(row => columns.map(column => column.value(row)));
  // Blank cells count as 0, since Number('') is 0, but other text would turn the total into NaN.
  // Without rows, a sum column shows 0.
  const sums = columns.map(({ kind }, place) =>
    kind === 'sum' ? roundToPaise(lines.reduce((sum, line) => sum + Number(line[place]), 0)) : '',
  );
  return {
    sheet,
    columns: columns.map(({ title }) => ({ width: Math.max(12, title.length + 2) })),
    data: [
      [bold(`Summary of ${sheet}`)],
      columns.map(({ title, kind }) =>
        kind === 'sum' ? bold(title.startsWith('Total') ? title : `Total ${title}`) : null,
      ),
      sums.map(sum => toolCell(sum)),
      columns.map(({ title }) => bold(title)),
      ...lines.map(line => line.map((value, place) => toolCell(value, columns[place]?.kind))),
    ],
  };
}

function toolCell(value: string | number, kind?: ToolColumn<never>['kind']): CellObject | null {
  if (value === '') return null;
  if (typeof value === 'number') return { value, type: Number };
  // Takes a plain YYYY-MM-DD day and sets it at midnight UTC, so the machine's time zone cannot
  // shift it.
  if (kind === 'date') return { value: new Date(`${value}T00:00:00Z`), type: Date, format: 'dd-mmm-yyyy' };
  return { value, type: String };
}
