import type { ReactNode } from 'react';
import { isBlank, type ReportGridColumn } from '../column';

/** What one column shows of a row, or of the totals. */
export interface RowField {
  key: string;
  title: string;
  numeric: boolean;
  value: ReactNode;
  tone: string | undefined;
  /** The column has no value here: its field only keeps its place. */
  blank: boolean;
}

export type ReadField<Row> = (column: ReportGridColumn<Row>) => RowField;

export function rowFields<Row>(row: Row): ReadField<Row> {
  return column => field(column, column.cell(row), column.cellClass?.(row));
}

export function totalField<Row>(column: ReportGridColumn<Row>): RowField {
  return field(column, column.total, undefined);
}

function field<Row>(
  { key, title, numeric = false }: ReportGridColumn<Row>,
  value: ReactNode,
  tone: string | undefined,
) {
  return { key, title, numeric, value, tone, blank: isBlank(value) };
}

/** The text of a cell that is text or a number; empty for other content. */
export function plainText(value: ReactNode): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : '';
}

/** Whether a cell shows only a number, which says nothing without its title. */
export function isCount(value: ReactNode): boolean {
  return /^\d+$/.test(plainText(value)) || typeof value === 'number';
}

export function readsZero(value: ReactNode): boolean {
  return /^0(\.0+)?$/.test(plainText(value).replaceAll(',', '').trim());
}

const LEAST_FIGURE_REM = 3.5;
const MOST_FIGURE_REM = 7;
/** The width of a condensed digit: room that figures don't need is the name's. */
const DIGIT_REM = 0.42;

/** The width of a title's letter in digits, which are larger. */
const TITLE_LETTER = 0.8;

/** One width for a figure in all lines, so that they stand under each other. */
export function figureColumnWidth<Row>(
  columns: readonly ReportGridColumn<Row>[],
  rows: readonly Row[],
): number {
  const digits = columns.map(column => Math.max(longestFigure(column, rows), titleDigits(column)));
  return Math.min(MOST_FIGURE_REM, Math.max(LEAST_FIGURE_REM, widthOf(Math.max(0, ...digits))));
}

/** The width of a figure that has its title before it on the same line. */
export function titledFigureWidth<Row>(column: ReportGridColumn<Row>, rows: readonly Row[]): number {
  return widthOf(longestFigure(column, rows) + titleDigits(column) + 1);
}

function longestFigure<Row>({ total, cell }: ReportGridColumn<Row>, rows: readonly Row[]): number {
  let longest = plainText(total).length;
  for (const row of rows) longest = Math.max(longest, plainText(cell(row)).length);
  return longest;
}

function titleDigits({ title }: { title: string }): number {
  return title.length * TITLE_LETTER;
}

function widthOf(digits: number): number {
  return digits * DIGIT_REM + 0.25;
}
