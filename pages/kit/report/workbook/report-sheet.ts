import type { CellObject, SheetData } from 'write-excel-file/universal';
import { figureCell, textCell } from './cells';
import type { ReportExportModel } from './export-model';

export interface WorkbookSheet {
  name: string;
  rows: SheetData;
  /** In characters. */
  widths: number[];
  /** Rows that stay in place at the top. */
  frozenRows: number;
  /** Rows that each printed page begins with; none where several reports stand below each other. */
  repeatedRows: number;
}

type SheetRow = (CellObject | null)[];

const LEAST_WIDTH = 6;
const MOST_WIDTH = 60;
const MOST_NAME_LENGTH = 31;
/** In points: not every program makes room for further lines by itself. */
const LINE_HEIGHT = 15;
/** Excel refuses a sheet with a higher row. */
const MOST_HEIGHT = 409;
const USUAL_SIZE = 11;
const COMPANY_SIZE = 13;
const BOLD = { fontWeight: 'bold' } as const;

/** All reports of a screen on one sheet, one below the other. */
export function reportSheet(reports: readonly ReportExportModel[]): WorkbookSheet {
  const rows: SheetRow[] = [];
  const columnCount = Math.max(1, ...reports.map(({ columns }) => columns.length));
  const widths = Array.from({ length: columnCount }, () => LEAST_WIDTH);
  for (const report of reports) widenColumns(widths, report);
  let frozenRows = 0;
  for (const [index, report] of reports.entries()) {
    if (index > 0) rows.push([]);
    rows.push(...headingRows(report, widths), titlesRow(report, widths));
    if (index === 0) frozenRows = rows.length;
    for (const row of tableRows(report, widths)) rows.push(row);
  }
  const [first, second] = reports;
  const repeatedRows = second ? 0 : frozenRows;
  return { name: sheetName(first?.name || first?.title || ''), rows, widths, frozenRows, repeatedRows };
}

export function sheetName(text: string): string {
  const cleaned = text
    .replace(/[:\\/?*[\]]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
  return cleaned.slice(0, MOST_NAME_LENGTH).trim() || 'Report';
}

function headingRows(report: ReportExportModel, widths: readonly number[]): SheetRow[] {
  const span = Math.max(1, report.columns.length);
  const width = widths.slice(0, span).reduce((sum, each) => sum + each, 0);
  const wide = (value: string, look: Partial<CellObject> = {}): SheetRow[] => {
    if (!value) return [];
    const cell = { value, type: String, ...look, ...wrapped(value, width, look.fontSize) };
    return [[span > 1 ? { ...cell, columnSpan: span } : cell]];
  };
  return [
    ...wide(report.company, { ...BOLD, fontSize: COMPANY_SIZE }),
    ...wide(report.address),
    ...wide(report.title, BOLD),
    ...report.subtitles.flatMap(subtitle => wide(subtitle)),
    ...report.lines.flatMap(({ label, value }): SheetRow[] => {
      if (!value || span === 1) return wide([label, value].filter(Boolean).join('    '));
      // Each runs over the empty cells between them, as far as the other one's own cell.
      const [first = 0] = widths;
      const room = Math.min(width - value.length, width - (widths[span - 1] ?? 0));
      if (label.length > room || value.length > width - first) return [...wide(label), ...wide(value)];
      const between = Array.from({ length: span - 2 }, () => null);
      return [[{ value: label, type: String }, ...between, { value, type: String, align: 'right' }]];
    }),
    ...wide(report.choices.join(' · ')),
  ];
}

/** Makes room for a text that is longer than its cell is wide, which would show the beginning alone. */
function wrapped(text: string, width: number, fontSize = USUAL_SIZE): Partial<CellObject> {
  const size = fontSize / USUAL_SIZE;
  const lines = text.split('\n').reduce((sum, line) => sum + linesOf(line, width / size), 0);
  const height = Math.min(MOST_HEIGHT, Math.ceil(lines * LINE_HEIGHT * size));
  return lines > 1 ? { wrap: true, height } : {};
}

/** Columns are measured in figures, and capitals are so much wider. */
const CAPITALS = 0.2;

/** How many lines a text takes that breaks between its words. */
function linesOf(text: string, width: number): number {
  if (text.length * (1 + CAPITALS) <= width) return 1;
  let lines = 1;
  let used = 0;
  for (const word of text.split(' ')) {
    const own = word.length + CAPITALS * (word.match(/\p{Lu}/gu)?.length ?? 0);
    if (used > 0 && used + own > width) {
      lines += 1;
      used = 0;
    }
    used += own + 1;
  }
  return lines;
}

function titlesRow({ columns }: ReportExportModel, widths: readonly number[]): SheetRow {
  return columns.map(({ title, kind }, index) => ({
    ...longCell({ value: title, type: String }, title, widths[index]),
    ...BOLD,
    bottomBorderStyle: 'thin',
    ...(kind === 'figure' && { align: 'right' }),
  }));
}

function* tableRows(report: ReportExportModel, widths: readonly number[]): Generator<SheetRow> {
  const { columns, rows, totals } = report;
  const labelled = (label: string, values: readonly string[], look: Partial<CellObject>) =>
    labelledRow(report, widths, { label, values, look });
  for (const row of rows) {
    if (row.kind === 'heading') yield [{ value: row.label, type: String, ...BOLD }];
    else if (row.kind === 'group') yield labelled(row.label, figuresAlone(report, row.values), BOLD);
    else
      yield columns.map(({ kind }, index) =>
        lineCell(row.values[index] ?? '', row.details?.[index] ?? '', kind, widths[index]),
      );
  }
  for (const [index, { label, values }] of totals.entries()) {
    yield labelled(label, values, index === 0 ? { ...BOLD, topBorderStyle: 'thin' } : BOLD);
  }
}

function lineCell(value: string, detail: string, kind: string, width = MOST_WIDTH): CellObject | null {
  if (detail.trim()) {
    const text = `${value}\n${detail}`;
    return { value: text, type: String, ...wrapped(text, width) };
  }
  return kind === 'figure' ? figureCell(value) : longCell(textCell(value), value, width);
}

/** Columns are as wide as their texts, but not as the longest names: the packing at their end would be cut off. */
function longCell<Cell extends CellObject | null>(cell: Cell, text: string, width = MOST_WIDTH): Cell {
  return cell && text.length > width ? { ...cell, ...wrapped(text, width) } : cell;
}

/** What the texts of a group's row would say is told by its label. */
function figuresAlone({ columns }: ReportExportModel, values: readonly string[]): string[] {
  return columns.map(({ kind }, index) => (kind === 'figure' ? (values[index] ?? '') : ''));
}

/** A group or a total: its label, and what stands beside it; texts only after the label, as on paper. */
function labelledRow(
  { columns, labelColumn }: ReportExportModel,
  widths: readonly number[],
  { label, values, look }: { label: string; values: readonly string[]; look: Partial<CellObject> },
): SheetRow {
  return columns.map(({ kind }, index) => {
    const value = kind === 'figure' || index > labelColumn ? (values[index] ?? '') : '';
    const [text, textKind] = index === labelColumn ? ([label, 'text'] as const) : ([value, kind] as const);
    const cell = lineCell(text, '', textKind, widths[index]);
    if (cell) return { ...cell, ...look };
    return 'topBorderStyle' in look ? { ...look } : null;
  });
}

function widenColumns(widths: number[], { columns, rows, totals, labelColumn }: ReportExportModel): void {
  const widen = (index: number, text: string) => {
    const longest = Math.max(...text.split('\n').map(line => line.length));
    widths[index] = Math.min(MOST_WIDTH, Math.max(widths[index] ?? LEAST_WIDTH, longest + 2));
  };
  for (const [index, { title, kind }] of columns.entries()) {
    widen(index, title);
    for (const row of rows) {
      if (row.kind === 'line' || (row.kind === 'group' && kind === 'figure'))
        widen(index, row.values[index] ?? '');
    }
    for (const { values } of totals) widen(index, values[index] ?? '');
  }
  for (const row of [...rows, ...totals]) {
    if ('label' in row && !('kind' in row && row.kind === 'heading')) widen(labelColumn, row.label);
  }
}
