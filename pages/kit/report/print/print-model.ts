import { formatDate } from '@zarvo/values/format';
import type { ReactNode } from 'react';
import type { SortKey } from '~/runtime/search/sort-keys';

// What a report hands over to be printed or exported. Functions of a row are written as methods: they let
// reports over different rows stand in one list.

export interface PrintColumn<Row = unknown> {
  key: string;
  title: string;
  /** Text wraps, a figure stands at the right, and neither it nor a code ever wraps. */
  kind: 'text' | 'figure' | 'code';
  /** Takes the width left over; labels of groups and totals stand in the first such column. */
  fill?: boolean | undefined;
  minEm?: number | undefined;
  maxEm?: number | undefined;
  /** A figure's column is widened to this when there is room. */
  comfortEm?: number | undefined;
  ruleBefore?: boolean | undefined;
  exportOnly?: boolean | undefined;
  value(row: Row): string;
  /** A second, smaller line. */
  detail?(row: Row): string;
  /** Stands in the workbook in place of `value` and `detail`. */
  exportValue?(row: Row): string;
}

export interface PrintTotal {
  label: string;
  values: Readonly<Record<string, string>>;
  /** Somebody signs below it. */
  isSigned?: boolean;
}

interface PrintLine {
  label: ReactNode;
  value?: ReactNode;
}

interface NarrowerTable<Row> {
  /** Tells what is left out. */
  note: string;
  columns: readonly PrintColumn<Row>[];
  totals: readonly PrintTotal[];
}

export interface ReportPrintModel<Row = unknown> {
  title: string;
  /** The report's name in the page's footer and as a file. */
  footer: string;
  /** The one party or item that it is about: its name is in the file's. */
  about?: string | undefined;
  subtitles?: readonly string[] | undefined;
  lines?: readonly PrintLine[] | undefined;
  /** The choices in force, such as "Find : urea"; empty ones are left out. */
  choices?: readonly string[] | undefined;
  columns: readonly PrintColumn<Row>[];
  rows: readonly Row[];
  /** The label of a group row; nothing for a plain line. */
  groupLabel?(row: Row): string | undefined;
  /** The group row is a heading over the whole width. */
  groupWide?(row: Row): boolean;
  /** Rows that stand deeper than the one before them belong to it, and pages on which they go on name it. */
  depth?(row: Row): number;
  /** What such a page calls a line; without it, as the column of labels does. */
  nameOfLine?(row: Row): string | undefined;
  breakBefore?(row: Row, index: number): boolean;
  /** Where a report too long for one document may be cut; anywhere without it. */
  beginsPart?(row: Row): boolean;
  totals?: readonly PrintTotal[] | undefined;
  boxed?: boolean | undefined;
  /** What is printed instead where the type would get too small, such as amounts without paise. */
  narrower?: NarrowerTable<Row> | undefined;
  /** Goes to a party by itself, whatever is printed with it. */
  isLetter?: boolean | undefined;
  emptyText?: string | undefined;
  after?: ReactNode;
  /** What `after` tells in figures: a report that stands below this one in the workbook. */
  workbookAfter?: ReportPrintModel | undefined;
}

/** Sentences below the table, where its totals stand; empty ones are left out. */
export function notesBelow(notes: readonly string[]): PrintTotal[] {
  return notes.flatMap(label => (label ? { label, values: {} } : []));
}

/** "As On : 30-06-2024", or "Date Range : 01-04-2024  To : 30-06-2024". */
export function dateRangeLine(start: string | undefined, end: string | undefined): string {
  if (!start || start === end) return `As On : ${formatDate(end || start)}`;
  return `Date Range : ${formatDate(start)}  To : ${formatDate(end)}`;
}

/** "Order : Debit (largest / Z first), then Name (smallest / A first)"; empty for the report's own order. */
export function orderChoice(sort: readonly SortKey[], titles: Readonly<Record<string, string>>): string {
  const keys = sort.map(
    ({ key, desc }) => `${titles[key] ?? key} (${desc ? 'largest / Z' : 'smallest / A'} first)`,
  );
  return keys.length ? `Order : ${keys.join(', then ')}` : '';
}
