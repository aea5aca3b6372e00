import { compareText } from '@zarvo/values/text-order';
import { withChanges } from '@zarvo/values/with-changes';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import type { Figures } from '../figures/sum-figures';
import type { FilledColumns } from './filled';

// What stands between a report's lines and its grid and paper: rows of lines and groups, with their totals.

export type TellFigure = (key: string, figure: number) => void;

/** What any list shows: a bill, a posting, an item. */
export interface ListLine {
  readonly id: string;
  readonly kind?: string | undefined;
  /**
   * The id of the line above that this one tells more of: it is marked and printed with that one, and neither
   * numbered, counted nor summed. Such lines stand among a view's `rows` alone.
   */
  readonly partOf?: string | undefined;
  /**
   * Tells the figures that the line has, by the keys of their columns and in any parts. Where a table has many columns
   * and a line few figures, they are added up several times as fast as by asking for each column.
   */
  eachFigure?(tell: TellFigure): void;
}

export interface ReportLine extends ListLine {
  kind: 'line';
  id: string;
  /** The stock item that the line stands for; empty when it stands for none. */
  item: string;
  name: string;
  text: Readonly<Record<string, string>>;
  /** Ids and marks that no column shows: Find looks at the texts alone. */
  hidden?: Readonly<Record<string, string>>;
  figures: Readonly<Figures>;
}

export interface ReportGroup {
  kind: 'group';
  id: string;
  label: string;
  value: string;
  note: string;
  /** How many groups it stands in. */
  level?: number;
  count: number;
  figures: Figures;
}

export type ReportRow<Line extends ListLine = ReportLine> = Line | ReportGroup;

export const undefinedGroupLabel = '* UNDEFINED GROUP';

export function isGroupRow(row: ListLine): row is ReportGroup {
  return row.kind === 'group';
}

/** 0 for a group that stands in no other, and for lines. */
export function groupLevel(row: ListLine): number {
  return isGroupRow(row) ? (row.level ?? 0) : 0;
}

/** No group stands in as many others. */
const LINE_DEPTH = 9;

/** Rows that stand deeper than the one before them belong to it. */
export function rowDepth(row: ListLine): number {
  if (isGroupRow(row)) return groupLevel(row);
  return row.partOf === undefined ? LINE_DEPTH : LINE_DEPTH + 1;
}

/** Whether a row is a line of its own: neither a group's heading nor a part of another line. */
export function isOwnLine<Line extends ListLine>(row: ReportRow<Line>): row is Line {
  return !isGroupRow(row) && row.partOf === undefined;
}

export interface ReportModelResult<Line extends ListLine = ReportLine> {
  /** What the grid shows. */
  rows: ReportRow<Line>[];
  /** Every line in display order, also where a summary shows groups alone. */
  lines: Line[];
  /**
   * The lines of which the choices have left these, where there may be 100,000: the same ones as long as the answer is
   * the same.
   */
  listed?: readonly Line[];
  /** The place of the row that Find means, where it was looked for with the view; the grid looks for it otherwise. */
  meant?: number;
  /** What Find has left, where the lines are made of that. */
  found?: readonly ListLine[];
  filled?: FilledColumns;
  totals: Figures;
  /** The groups of a summary, else the lines. */
  count: number;
}

/** A list without groups. */
export function plainView<Line extends ListLine>(
  lines: Line[],
  totals: Figures = {},
): ReportModelResult<Line> {
  return { rows: lines, lines, totals, count: lines.length };
}

interface MarkedView<Line extends ListLine = ReportLine> {
  rows: ReportRow<Line>[];
  lines: readonly Line[];
  totals: Figures;
  /** Whether only marked lines are kept. */
  marked: boolean;
  count: number;
}

export function linesAt<Line>(lines: readonly Line[], places: Uint32Array): Line[] {
  // A copy has its full length from the start: growing to 100,000 lines takes several times as long.
  const ordered = [...lines];
  for (let index = 0; index < places.length; index += 1) {
    const line = lines[places[index] ?? 0];
    if (line !== undefined) ordered[index] = line;
  }
  return ordered;
}

/** The marked lines under copies of their groups, with their own totals; the whole view when none is marked. */
export function markedView<Line extends ListLine>(
  view: ReportModelResult<Line>,
  marked: ReadonlySet<string>,
  sum: (lines: readonly Line[]) => Figures,
): MarkedView<Line> {
  if (!view.rows.some(row => !isGroupRow(row) && marked.has(row.id))) {
    const { rows, lines, totals, count } = view;
    return { rows, lines, totals, marked: false, count };
  }
  const kept: Line[] = [];
  const markedOf = new Map<ReportGroup, Line[]>();
  /** The groups that the current row stands in. */
  let around: ReportGroup[] = [];
  for (const row of view.rows) {
    if (isGroupRow(row)) {
      around = [...around.slice(0, row.level ?? 0), row];
      markedOf.set(row, []);
    } else if (isOwnLine(row) && marked.has(row.id)) {
      kept.push(row);
      for (const group of around) markedOf.get(group)?.push(row);
    }
  }
  const rows = view.rows.flatMap((row): ReportRow<Line>[] => {
    if (!isGroupRow(row)) return marked.has(row.partOf ?? row.id) ? [row] : [];
    const lines = markedOf.get(row) ?? [];
    return lines.length ? [withChanges(row, { count: lines.length, figures: sum(lines) })] : [];
  });
  return { rows, lines: kept, totals: sum(kept), marked: true, count: kept.length };
}

export const reportLineMatcher = rowMatcher((line: ReportLine) => [line.name, ...Object.values(line.text)]);

/** The texts that hold the number of a line's document. */
const NUMBERS = ['bill', 'invoice', 'reference', 'dc'] as const;

/** Its name and numbers, one of which is meant by what is typed into Find. */
export function lineNames({
  name = '',
  text,
}: ListLine & Partial<Pick<ReportLine, 'name' | 'text'>>): string[] {
  return [name, ...NUMBERS.flatMap(key => text?.[key] ?? [])];
}

/** A choice list out of a column's texts. */
export function distinctNames(texts: readonly string[]): string[] {
  return [...new Set(texts.map(text => text.trim()).filter(Boolean))].sort(compareText);
}
