/*
 * Builds column descriptions for the grid and for print, whose cells look up a row's figures and
 * texts by the column's `key`. Grid and print figure columns share `figureText`, so the same
 * format and `summed` give the same text in both. Serial numbers are counted once, when their
 * column is built, from the rows in the order given.
 */
import type { Figures } from '../figures/sum-figures';
import type { ReportGridColumn } from '../grid/column';
import { classNames } from '../theme/class-names';
import type { PrintColumn } from './print/print-model';
import styles from './report-columns.module.css';
import type { ReportRow } from './report-view';

// The columns that reports have in common, on the screen and on paper.

type Format = (figure: number) => string;

interface FigureColumnOptions {
  width?: string;
  bold?: boolean;
  /** False: no total, and nothing on group rows. */
  summed?: boolean;
  redBelowZero?: boolean;
}

export function figureColumn(
  key: string,
  title: string,
  totals: Readonly<Figures>,
  format: Format,
  { width = '6.25rem', bold = false, summed = true, redBelowZero = false }: FigureColumnOptions = {},
): ReportGridColumn<ReportRow> {
  return {
    key,
    title,
    width,
    numeric: true,
    sortable: true,
    total: summed ? format(totals[key] ?? 0) : '',
    cell: row => figureText(row, key, format, summed),
    // The raw figure is tested, not its text: -0.004 gets the class even under a format that
    // rounds it to zero.
    cellClass: row =>
      classNames(bold && styles.bold, redBelowZero && (row.figures[key] ?? 0) < 0 && styles.belowZero) ||
      undefined,
  };
}

export function printFigureColumn(
  key: string,
  title: string,
  format: Format,
  summed = true,
): PrintColumn<ReportRow> {
  return { key, title, kind: 'figure', comfortEm: 6, value: row => figureText(row, key, format, summed) };
}

function figureText(row: ReportRow, key: string, format: Format, summed: boolean): string {
  // A missing figure is formatted as 0; only a group row of an unsummed column stays blank.
  return row.kind === 'group' && !summed ? '' : format(row.figures[key] ?? 0);
}

export function printTextColumn(key: string, title: string, minEm = 6, maxEm = 12): PrintColumn<ReportRow> {
  return {
    key,
    title,
    kind: 'text',
    minEm,
    maxEm,
    value: row => (row.kind === 'line' ? (row.text[key] ?? '') : ''),
  };
}

/** The place of each line, or of every row where a summary numbers its groups. */
function serialNumbers(rows: readonly ReportRow[], allRows = false): ReadonlyMap<string, number> {
  const numbered = allRows ? rows : rows.filter(row => row.kind === 'line');
  // With a group and two lines, the lines get 1 and 2; with `allRows` the three rows get 1 to 3.
  return new Map(numbered.map((row, place) => [row.id, place + 1]));
}

export function serialColumn(rows: readonly ReportRow[], allRows = false): ReportGridColumn<ReportRow> {
  const numbers = serialNumbers(rows, allRows);
  // Up to 999 numbers the minimum of 3 holds; 1,000 need 4 × 0.55 + 0.9 = 3.1.
  const width = Math.max(3, String(numbers.size).length * 0.55 + 0.9);
  return {
    key: 'serial',
    title: 'S.No',
    width: `${width.toFixed(2)}rem`,
    numeric: true,
    total: '',
    cell: row => numbers.get(row.id),
    cellClass: () => styles.muted,
  };
}
