import { runAtOnce, type Steps, visitEach } from '@zarvo/values/steps';
import { compareText, placeComparisonInSteps } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { parseSortSpec, type SortKey } from '~/runtime/search/sort-keys';
import {
  FigureSum,
  type Figures,
  type RunningSum,
  sumFigures,
  sumFiguresInSteps,
  sumInSteps,
} from '../figures/sum-figures';
import { comparisonAt, placesInOrder, sortedPlaces } from './line-order';

// The step between a report's lines and its grid and paper: sort, group, total, keep the marked ones.

/** What any list shows: a bill, a posting, an item. */
export interface ListLine {
  readonly id: string;
  readonly kind?: string | undefined;
  /**
   * The id of the line above that this one tells more of: it is marked and printed with that one, and neither
   * numbered, counted nor summed. Such lines stand among a view's `rows` alone.
   */
  readonly partOf?: string | undefined;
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

/** A group may read its fields from elsewhere: `{ ...group }` wouldn't find them. */
function groupWith(group: ReportGroup, changes: Partial<ReportGroup>): ReportGroup {
  const { kind, id, label, value, note, level = 0, count, figures } = group;
  return { kind, id, label, value, note, level, count, figures, ...changes };
}

interface MarkedView<Line extends ListLine = ReportLine> {
  rows: ReportRow<Line>[];
  totals: Figures;
  /** Whether only marked lines are kept. */
  marked: boolean;
  count: number;
}

export interface VariantViewOptions<Line extends ReportLine = ReportLine> {
  sort: string;
  sortKeys: readonly string[];
  figureKeys: readonly string[];
  sumKeys: readonly string[];
  /** Makes a sum of lines that can be summed without their figures. */
  newSum?: (() => RunningSum<Line>) | undefined;
  /** The report's own order, where the sort doesn't tell two lines apart; without it they stay as given. */
  fallback?: ((a: Line, b: Line) => number) | undefined;
  group?: VariantGrouping<Line> | undefined;
  /** Show the groups without their lines. */
  summary?: boolean | undefined;
}

export interface VariantGrouping<Line extends ReportLine = ReportLine> {
  of: (line: Line) => string;
  label: (value: string, first: Line) => string;
  note?: (value: string, first: Line) => string;
  /** Without it groups stand by their labels, the one without a value last. */
  compare?: (a: ReportGroup, b: ReportGroup) => number;
  /** Groups that `compare` doesn't tell apart stand by their labels; without it they stay as found. */
  thenByLabel?: boolean;
  /** The summed figures that go before `compare`; without it the sort's first key, when it is a summed figure. */
  sort?: readonly SortKey[];
  /** The groups inside each of these. */
  within?: VariantGrouping<Line>;
}

interface Section<Line extends ReportLine> {
  group: ReportGroup;
  lines: Line[];
}

export const undefinedGroupLabel = '* UNDEFINED GROUP';

export function buildVariantView<Line extends ReportLine>(
  lines: readonly Line[],
  options: VariantViewOptions<Line>,
): ReportModelResult<Line> {
  return runAtOnce(variantViewInSteps(lines, options));
}

/** The same for a report that may have 100,000 lines, see `useViewInSteps`. */
export function* variantViewInSteps<Line extends ReportLine>(
  lines: readonly Line[],
  options: VariantViewOptions<Line>,
): Steps<ReportModelResult<Line>> {
  const { sumKeys, figureKeys, fallback, group, summary = false } = options;
  const sort = parseSortSpec(options.sort, options.sortKeys);
  const places = yield* sortedPlaces(lines, sort, figureKeys, fallback);
  if (!group) {
    const sorted = linesAt(lines, places);
    return {
      rows: sorted,
      lines: sorted,
      totals: yield* sumInSteps(lines, newSumOf(options)),
      count: sorted.length,
    };
  }
  const groupSort = group.sort ?? sort.slice(0, 1).filter(({ key }) => sumKeys.includes(key));
  const sections = yield* groupLines(lines, places, group, options);
  const groups = sections.map(section => section.group);
  const { compare = compareNamed, thenByLabel = !group.compare } = group;
  const order = yield* placesInOrder(sections.length, [
    comparisonAt(groups, (a, b) => compareFigures(a, b, groupSort)),
    comparisonAt(groups, compare),
    ...(thenByLabel ? [yield* placeComparisonInSteps(groups.map(({ label }) => label))] : []),
  ]);
  const rows: ReportRow<Line>[] = [];
  const grouped: Line[] = [];
  for (const section of linesAt(sections, order)) {
    yield;
    rows.push(section.group);
    if (group.within) {
      const inner = yield* innerView(section, { ...options, group: group.within });
      for (const row of inner.rows) rows.push(row);
      for (const line of inner.lines) grouped.push(line);
      continue;
    }
    for (const line of section.lines) {
      grouped.push(line);
      if (!summary) rows.push(line);
    }
  }
  const totals = yield* sumFiguresInSteps(groups, sumKeys);
  return { rows, lines: grouped, totals, count: summary ? rows.length : grouped.length };
}

function newSumOf<Line extends ReportLine>({ newSum, sumKeys }: VariantViewOptions<Line>): RunningSum<Line> {
  return newSum?.() ?? new FigureSum(sumKeys);
}

/** The groups within a group; its lines are sorted already. */
function* innerView<Line extends ReportLine>(
  { group, lines }: Section<Line>,
  options: VariantViewOptions<Line>,
): Steps<ReportModelResult<Line>> {
  const view = yield* variantViewInSteps(lines, { ...options, sort: '', fallback: undefined });
  const rows = view.rows.map(row =>
    isGroupRow(row) ? groupWith(row, { id: `${group.id}/${row.value}`, level: (row.level ?? 0) + 1 }) : row,
  );
  return { ...view, rows };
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

/**
 * Reads and sums the lines in the order in which they were given, and only places them in the sorted one: lines next to
 * each other lie next to each other in memory, and 100,000 of them are read several times as fast.
 */
function* groupLines<Line extends ReportLine>(
  lines: readonly Line[],
  places: Uint32Array,
  { of, label, note }: VariantGrouping<Line>,
  options: VariantViewOptions<Line>,
): Steps<Section<Line>[]> {
  const groups = new Map<string, { sorted: Line[]; sum: RunningSum<Line> }>();
  const groupAt: { sorted: Line[] }[] = [];
  yield* visitEach(lines, line => {
    const value = of(line);
    let group = groups.get(value);
    if (!group) {
      group = { sorted: [], sum: newSumOf(options) };
      groups.set(value, group);
    }
    group.sum.add(line);
    groupAt.push(group);
  });
  for (const place of places) {
    const line = lines[place];
    if (line !== undefined) groupAt[place]?.sorted.push(line);
  }
  return [...groups].flatMap(([value, { sorted, sum }]) => {
    const [first] = sorted;
    if (!first) return [];
    const heading = {
      label: label(value, first),
      value,
      note: note?.(value, first) ?? '',
      count: sorted.length,
    };
    const group: ReportGroup = { kind: 'group', id: `group:${value}`, ...heading, figures: sum.figures() };
    return [{ group, lines: sorted }];
  });
}

function compareFigures(a: ReportGroup, b: ReportGroup, sort: readonly SortKey[]): number {
  for (const { key, desc } of sort) {
    const difference = (a.figures[key] ?? 0) - (b.figures[key] ?? 0);
    if (difference) return desc ? -difference : difference;
  }
  return 0;
}

function compareNamed(a: ReportGroup, b: ReportGroup): number {
  return Number(!a.value) - Number(!b.value);
}

/** The marked lines under copies of their groups, with their own totals; the whole view when none is marked. */
export function markedVariantView<Line extends ReportLine>(
  view: ReportModelResult<Line>,
  marked: ReadonlySet<string>,
  sumKeys: readonly string[],
): MarkedView<Line> {
  return markedView(view, marked, lines => sumFigures(lines, sumKeys));
}

/** The same for lines of any kind. */
export function markedView<Line extends ListLine>(
  view: ReportModelResult<Line>,
  marked: ReadonlySet<string>,
  sum: (lines: readonly Line[]) => Figures,
): MarkedView<Line> {
  if (!view.rows.some(row => !isGroupRow(row) && marked.has(row.id))) {
    return { rows: view.rows, totals: view.totals, marked: false, count: view.count };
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
    return lines.length ? [groupWith(row, { count: lines.length, figures: sum(lines) })] : [];
  });
  return { rows, totals: sum(kept), marked: true, count: kept.length };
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
