import { onceEach } from '@zarvo/values/once-each';
import type { ReactNode } from 'react';
import { formatCount } from '../figures/formats';
import type { Figures } from '../figures/sum-figures';
import type { ReportGridColumn } from '../grid/column';
import type { ColumnOption } from '../grid/columns-chooser';
import { classNames } from '../theme/class-names';
import type { FilledColumns } from './filled';
import { lastKnown } from './last-known';
import styles from './list-columns.module.css';
import { type FigureEnds, longestFigures } from './longest-figures';
import type { PrintColumn, PrintTotal } from './print/print-model';
import {
  isGroupRow,
  isOwnLine,
  type ListLine,
  type ReportGroup,
  type ReportLine,
  type ReportRow,
} from './report-view';
import { valuesAsAsked } from './values-as-asked';

// One table says for each column of a list what there is to know of it. The grid with its totals, the chooser of
// columns, the paper and the workbook are made from it.

/** The columns in their order. `Key` are those that the address may name: one without its column doesn't compile. */
export type ColumnTable<Line extends ListLine, Key extends string = string> = Readonly<
  Record<Key, ListColumn<Line>>
>;

export type ListColumn<Line extends ListLine> = TextColumn<Line> | FigureColumn<Line> | SerialColumn<Line>;

interface CommonColumn<Line extends ListLine> {
  title: string;
  /** What the chooser calls the column, where it stands for others, too. */
  chooserTitle?: string | undefined;
  /** False where a report's choices leave the column out. Otherwise it is there unless the user hides it. */
  shown?: boolean | undefined;
  /** Hidden, it only goes without its texts: the report leaves them out, and keeps the column. */
  staysInPlace?: boolean | undefined;
  /** The key of the column with which this one is hidden: the chooser has one name for both. */
  hiddenWith?: string | undefined;
  /** The column is hidden until the user asks for it. */
  onRequest?: boolean | undefined;
  /**
   * Main columns begin a phone's card, late ones stand after its other details. A main figure also stays in sight while
   * the table scrolls sideways.
   */
  phone?: 'main' | 'late' | undefined;
  /** What is different on paper and in the workbook; false keeps the column away from them. */
  paper?: PaperColumn<Line> | false | undefined;
  /** False for a column that is on paper and in the workbook only. */
  screen?: false | undefined;
  /** The column's texts are paler than those of the others. */
  muted?: boolean | undefined;
  /** What groups and totals add up besides, by names of its own, such as the quantity behind an average. */
  sums?: Readonly<Record<string, FigureColumn<Line>['figure']>> | undefined;
  /** What the screen shows in place of the text, where it is more than that. */
  cell?(line: Line): ReactNode;
  cellClass?(line: Line): string | undefined;
}

export interface TextColumn<Line extends ListLine> extends CommonColumn<Line> {
  width: string;
  text(line: Line, key: string): string;
  /** The number by which lines are sorted, where these texts have an order of their own. */
  rank?(line: Line): number;
  /** The column takes the room left over; the labels of groups and totals stand in the first such column. */
  fill?: boolean | undefined;
  /** What the screen shows of a group in place of its label and count. */
  groupCell?(group: ReportGroup): ReactNode;
  /** What the screen's totals row says in this column. */
  total?: string | undefined;
  /** A narrow column for a status sign. */
  tick?: boolean | undefined;
}

export interface FigureColumn<Line extends ListLine> extends CommonColumn<Line> {
  width?: string | undefined;
  figure(line: Line, key: string): number;
  format(figure: number): string;
  ends?: FigureEnds | undefined;
  /** Whether the column says nothing of this line, not even 0. */
  isBlank?(line: Line, key: string): boolean;
  /** Whether groups and totals have the column's sum; one of them may have it alone. */
  summed?: boolean | 'groups' | 'totals' | undefined;
  /** What groups and totals say in place of the column's sum, made of the sums of all columns: an average. */
  ofSums?(sums: Readonly<Figures>): number;
  /** Whether groups and totals with these sums say nothing in this column, not even 0. */
  isBlankSum?(sums: Readonly<Figures>): boolean;
  /** The total's own format, where a total of zero isn't blank. */
  formatTotal?(figure: number): string;
  bold?: boolean | undefined;
  redBelowZero?: boolean | undefined;
}

/** A column that numbers the lines as they stand; in a summary, the groups. */
export interface SerialColumn<Line extends ListLine> extends CommonColumn<Line> {
  serial: true;
}

type PaperColumn<Line> = Partial<Omit<PrintColumn<Line>, 'key' | 'value' | 'fill'>> & {
  value?(line: Line): string;
  /** What paper and workbook say of a group in this column, in place of its label or sum. */
  groupText?(group: ReportGroup): string;
};

const FIGURE_WIDTH = '6.25rem';

/** Many lines work out all their figures each time, and a row has ten columns. */
const figuresOf = lastKnown((line: ReportLine) => line.figures);

/** The column of a figure that the lines hold under its key. */
export function figureColumn<Line extends ReportLine = ReportLine>(
  title: string,
  format: (figure: number) => string,
  more: Partial<FigureColumn<Line>> = {},
): FigureColumn<Line> {
  return { title, format, figure: (line, key) => figuresOf(line)[key] ?? 0, ...more };
}

/** The column of a text that the lines hold under its key. */
export function textColumn(
  title: string,
  width: string,
  more: Partial<TextColumn<ReportLine>> = {},
): TextColumn<ReportLine> {
  return { title, width, text: (line, key) => line.text[key] ?? '', ...more };
}

export function serialColumn<Line extends ListLine>(
  more: Partial<SerialColumn<Line>> = {},
): SerialColumn<Line> {
  return { title: 'S.No', serial: true, ...more };
}

/** What decides beside the table which columns are there. */
export interface ColumnChoices {
  hide: readonly string[];
  /** The keys of the columns on request that the user has asked for. */
  show?: readonly string[] | undefined;
  /** Columns that are there only where some line fills them. */
  filled?: FilledColumns | undefined;
}

type Entry<Line extends ListLine> = readonly [key: string, column: ListColumn<Line>];

function isShown(
  key: string,
  { shown = true }: Pick<CommonColumn<never>, 'shown'>,
  filled: FilledColumns = {},
): boolean {
  return shown && (filled[key]?.listed ?? true);
}

function columnsInForce<Line extends ListLine>(
  table: ColumnTable<Line>,
  { hide, show = [], filled }: ColumnChoices,
): Entry<Line>[] {
  return Object.entries(table).filter(
    ([key, column]) =>
      isShown(key, column, filled) &&
      (column.staysInPlace || !hide.includes(column.hiddenWith ?? key)) &&
      (!column.onRequest || show.includes(key)),
  );
}

/** The columns that the user can hide and show now. */
export function chooserOptions<Line extends ListLine>(
  table: ColumnTable<Line>,
  hideable: readonly string[],
  filled?: FilledColumns,
): ColumnOption[] {
  return hideable.flatMap(key => {
    const column = table[key];
    return column && isShown(key, column, filled)
      ? [{ key, title: column.chooserTitle ?? column.title }]
      : [];
  });
}

/** Tells which rows are numbered: the lines, or every row where a summary numbers its groups. */
function isNumberedAmong(rows: readonly ReportRow<ListLine>[]): (row: ReportRow<ListLine>) => boolean {
  return rows.some(isOwnLine) ? isOwnLine : () => true;
}

const serialNumbers = onceEach((rows: readonly ReportRow<ListLine>[]) => {
  const isNumbered = isNumberedAmong(rows);
  let count = 0;
  const numberOf = valuesAsAsked(rows, row => {
    count += Number(isNumbered(row));
    return isNumbered(row) ? String(count) : '';
  });
  return (row: ReportRow<ListLine>) => numberOf(row) ?? '';
});

interface ListTotals {
  /** The totals; none while there is no answer, whose sums would be those of nothing. */
  totals: Readonly<Figures> | undefined;
  /** The label of the totals row, which stands where the labels of groups do. */
  totalLabel: string;
}

export function gridColumns<Line extends ListLine>(
  table: ColumnTable<Line>,
  choices: ColumnChoices,
  sortKeys: readonly string[],
  rows: readonly ReportRow<Line>[],
  { totals, totalLabel }: ListTotals,
  listed?: readonly Line[],
): ReportGridColumn<ReportRow<Line>>[] {
  const entries = columnsInForce(table, choices).filter(([, column]) => column.screen ?? true);
  const labelKey = labelColumn(entries);
  const longest = longestFigures(entries.flatMap(measuredColumn), rows, listed);
  return entries.map(([key, column]) => {
    const text = rowText(key, column, rows, key === labelKey ? labelWithCount : undefined);
    return {
      key,
      title: column.title,
      sortable: sortKeys.includes(key),
      phoneLate: column.phone === 'late',
      phonePinned: column.phone === 'main',
      holdsLabels: key === labelKey,
      // Lines that tell more of the one above have few figures of their own.
      runsOn: row => !isGroupRow(row) && !isOwnLine(row),
      cell: row => {
        if (!isGroupRow(row)) return column.cell ? column.cell(row) : text(row);
        return (key === labelKey && 'groupCell' in column && column.groupCell?.(row)) || text(row);
      },
      cellClass: row =>
        key === labelKey && isGroupRow(row) && row.level ? styles.inner : cellClass(key, column, row),
      ...screenForm(column, rows),
      longest: longest.get(key),
      total: key === labelKey ? totalLabel : totalText(key, column, totals),
      totalClass:
        'figure' in column && totals && isRed(column, sumOf(key, column, totals))
          ? styles.belowZero
          : undefined,
    };
  });
}

export function paperColumns<Line extends ListLine>(
  table: ColumnTable<Line>,
  choices: ColumnChoices,
  rows: readonly ReportRow<Line>[],
): PrintColumn<ReportRow<Line>>[] {
  const entries = columnsInForce(table, choices).filter(
    ([key, column]) => column.paper !== false && (choices.filled?.[key]?.found ?? true),
  );
  const labelKey = labelColumn(entries);
  return entries.map(([key, column]) => {
    const { value, groupText, detail, exportValue, ...paper } = column.paper || {};
    const inList = rowText(key, column, rows, key === labelKey ? group => group.label : undefined);
    const text = (row: ReportRow<Line>) => (isGroupRow(row) && groupText ? groupText(row) : inList(row));
    const form = 'text' in column ? printTextColumn : printFigureColumn;
    return {
      ...form(key, column.title, row => (value && !isGroupRow(row) ? value(row) : text(row))),
      ...('fill' in column && column.fill && { fill: true, minEm: undefined, maxEm: undefined }),
      ...paper,
      ...(detail && { detail: row => (isGroupRow(row) ? '' : detail(row)) }),
      ...(exportValue && { exportValue: row => (isGroupRow(row) ? text(row) : exportValue(row)) }),
    };
  });
}

/** What paper calls the columns, such as in "Order : Debit (largest / Z first)". */
export function paperTitles<Line extends ListLine>(table: ColumnTable<Line>): Record<string, string> {
  return Object.fromEntries(
    Object.entries(table).map(([key, { title, paper }]) => [key, (paper || undefined)?.title ?? title]),
  );
}

export function totalsRow<Line extends ListLine>(
  table: ColumnTable<Line>,
  { totals, totalLabel }: ListTotals,
): PrintTotal {
  const values = Object.entries(table).map(([key, column]) => [key, totalText(key, column, totals)]);
  return { label: totalLabel, values: Object.fromEntries(values) };
}

/** Keys of the columns that show figures: they sort with the largest first. */
export function figureKeysOf<Line extends ListLine>(table: ColumnTable<Line>): string[] {
  return Object.entries(table).flatMap(([key, column]) => ('figure' in column ? [key] : []));
}

function labelColumn<Line extends ListLine>(entries: readonly Entry<Line>[]): string | undefined {
  return entries.find(([, column]) => 'fill' in column && column.fill)?.[0];
}

export function labelWithCount({ label, count }: ReportGroup): string {
  return `${label} (${formatCount(count)})`;
}

/** The function that gives a row's text; `groupLabel` is what a group says in this column. */
function rowText<Line extends ListLine>(
  key: string,
  column: ListColumn<Line>,
  rows: readonly ReportRow<Line>[],
  groupLabel: ((group: ReportGroup) => string) | undefined,
): (row: ReportRow<Line>) => string {
  if ('serial' in column) {
    return serialNumbers(rows);
  }
  if ('text' in column) {
    return row => (isGroupRow(row) ? (groupLabel?.(row) ?? '') : column.text(row, key));
  }
  const { figure, format, summed = true } = column;
  return row => {
    if (!isGroupRow(row)) return column.isBlank?.(row, key) ? '' : format(figure(row, key));
    if (!summed || summed === 'totals' || column.isBlankSum?.(row.figures)) return '';
    return format(column.ofSums?.(row.figures) ?? row.figures[key] ?? 0);
  };
}

function measuredColumn<Line extends ListLine>([key, column]: Entry<Line>) {
  if (!('figure' in column) || column.cell) return [];
  const figure = (row: ReportRow<Line>) =>
    isGroupRow(row) ? (column.ofSums?.(row.figures) ?? row.figures[key] ?? 0) : column.figure(row, key);
  return [{ key, figure, format: column.format, ends: column.ends }];
}

function screenForm<Line extends ListLine>(column: ListColumn<Line>, rows: readonly ReportRow<Line>[]) {
  if ('serial' in column) {
    const digits = String(rows.length).length;
    return { width: `${Math.max(3, digits * 0.55 + 0.9).toFixed(2)}rem`, numeric: true };
  }
  if ('text' in column) return { width: column.width, tick: column.tick };
  return { width: column.width ?? FIGURE_WIDTH, numeric: true };
}

export function printTextColumn<Row>(
  key: string,
  title: string,
  value: (row: Row) => string,
): PrintColumn<Row> {
  return { key, title, kind: 'text', minEm: 6, maxEm: 12, value };
}

export function printFigureColumn<Row>(
  key: string,
  title: string,
  value: (row: Row) => string,
): PrintColumn<Row> {
  return { key, title, kind: 'figure', comfortEm: 6, value };
}

function cellClass<Line extends ListLine>(
  key: string,
  column: ListColumn<Line>,
  row: ReportRow<Line>,
): string | undefined {
  if ('serial' in column || (column.muted && !isGroupRow(row))) return styles.muted;
  const isFigure = 'figure' in column;
  const isBelow =
    isFigure && isRed(column, isGroupRow(row) ? sumOf(key, column, row.figures) : column.figure(row, key));
  const own = isGroupRow(row) ? undefined : column.cellClass?.(row);
  return classNames(isFigure && column.bold && styles.bold, isBelow && styles.belowZero, own) || undefined;
}

function isRed<Line extends ListLine>({ redBelowZero }: FigureColumn<Line>, figure = 0): boolean {
  return redBelowZero === true && figure < 0;
}

function sumOf<Line extends ListLine>(
  key: string,
  { ofSums }: FigureColumn<Line>,
  sums: Readonly<Figures>,
): number | undefined {
  return ofSums ? ofSums(sums) : sums[key];
}

function hasTotal({ summed = true }: { summed?: boolean | 'groups' | 'totals' | undefined }): boolean {
  return summed === true || summed === 'totals';
}

function totalText<Line extends ListLine>(
  key: string,
  column: ListColumn<Line>,
  totals: Readonly<Figures> | undefined,
): string {
  if (!totals) return '';
  if ('text' in column) return column.total ?? '';
  if ('serial' in column) return '';
  const total = sumOf(key, column, totals);
  if (total === undefined || !hasTotal(column) || column.isBlankSum?.(totals)) return '';
  return (column.formatTotal ?? column.format)(total);
}
