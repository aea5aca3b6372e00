import { runAtOnce, type Steps, visitEach } from '@zarvo/values/steps';
import { placeComparisonInSteps } from '@zarvo/values/text-order';
import { guardCopies, withChanges } from '@zarvo/values/with-changes';
import { parseSortSpec, type SortKey } from '~/runtime/search/sort-keys';
import { sumFiguresInSteps } from '../figures/sum-figures';
import { ColumnSums, sumColumnsInSteps, summedKeys } from './column-sums';
import { comparisonAt, placesInOrder, sharedTextComparison, sortedPlaces } from './line-order';
import type { ColumnTable } from './list-columns';
import {
  isGroupRow,
  linesAt,
  type ReportGroup,
  type ReportLine,
  type ReportModelResult,
  type ReportRow,
} from './report-view';

// Sorts, groups and totals a report's lines, as its table of columns says.

export interface VariantViewOptions<Line extends ReportLine = ReportLine> {
  sort: string;
  sortKeys: readonly string[];
  /** The list's columns, which tell what is summed and what is sorted as a number. */
  table: ColumnTable<Line>;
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
  /** Groups that `compare` doesn't tell apart stand by their notes, of which many are the same. */
  thenByNote?: boolean;
  /** Groups that nothing else tells apart stand by their labels; without it they stay as found. */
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
  const { table, fallback, group, summary = false } = options;
  guardCopies(lines);
  const sort = parseSortSpec(options.sort, options.sortKeys);
  const places = sort.length || fallback ? yield* sortedPlaces(lines, sort, table, fallback) : undefined;
  if (!group) {
    const sorted = places ? linesAt(lines, places) : [...lines];
    return {
      rows: sorted,
      lines: sorted,
      totals: yield* sumColumnsInSteps(table, lines),
      count: sorted.length,
    };
  }
  const sumKeys = summedKeys(table);
  const groupSort = group.sort ?? sort.slice(0, 1).filter(({ key }) => sumKeys.includes(key));
  const sections = yield* groupLines(lines, places, group, table);
  const groups = sections.map(section => section.group);
  const { compare = compareNamed, thenByLabel = !group.compare } = group;
  const order = yield* placesInOrder(sections.length, [
    ...(groupSort.length ? [comparisonAt(groups, (a, b) => compareFigures(a, b, groupSort))] : []),
    comparisonAt(groups, compare),
    ...(group.thenByNote ? [sharedTextComparison(groups.map(({ note }) => note))] : []),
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

/** The groups within a group; its lines are sorted already. */
function* innerView<Line extends ReportLine>(
  { group, lines }: Section<Line>,
  options: VariantViewOptions<Line>,
): Steps<ReportModelResult<Line>> {
  const view = yield* variantViewInSteps(lines, { ...options, sort: '', fallback: undefined });
  const rows = view.rows.map(row =>
    isGroupRow(row) ? withChanges(row, { id: `${group.id}/${row.value}`, level: (row.level ?? 0) + 1 }) : row,
  );
  return { ...view, rows };
}

/**
 * Reads and sums the lines in the order in which they were given, and only places them in the sorted one, if there is
 * any: lines next to each other lie next to each other in memory, and 100,000 of them are read several times as fast.
 */
function* groupLines<Line extends ReportLine>(
  lines: readonly Line[],
  places: Uint32Array | undefined,
  { of, label, note }: VariantGrouping<Line>,
  table: ColumnTable<Line>,
): Steps<Section<Line>[]> {
  const groups = new Map<string, { sorted: Line[]; sums: ColumnSums<Line> }>();
  const groupAt: { sorted: Line[] }[] = [];
  yield* visitEach(lines, line => {
    const value = of(line);
    let group = groups.get(value);
    if (!group) {
      group = { sorted: [], sums: new ColumnSums(table) };
      groups.set(value, group);
    }
    group.sums.add(line);
    if (places) groupAt.push(group);
    else group.sorted.push(line);
  });
  for (const place of places ?? []) {
    const line = lines[place];
    if (line !== undefined) groupAt[place]?.sorted.push(line);
  }
  return [...groups].flatMap(([value, { sorted, sums }]) => {
    const [first] = sorted;
    if (!first) return [];
    const heading = {
      label: label(value, first),
      value,
      note: note?.(value, first) ?? '',
      count: sorted.length,
    };
    const group: ReportGroup = { kind: 'group', id: `group:${value}`, ...heading, figures: sums.figures() };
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
