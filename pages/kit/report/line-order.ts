import { parseShownDate } from '@zarvo/values/batch-dates';
import { type Steps, visitEach } from '@zarvo/values/steps';
import { compareText, type PlaceComparison, placeComparisonInSteps } from '@zarvo/values/text-order';
import type { SortKey } from '~/runtime/search/sort-keys';
import type { ColumnTable, ListColumn } from './list-columns';
import type { ReportLine } from './report-view';

/** So many places are sorted in one step: that takes some milliseconds where names are compared. */
const RUN_LENGTH = 2_000;

/**
 * The places of the lines in the order of the sort; those that neither it nor `fallback` tells apart stay as
 * given. Places sort several times as fast as the lines themselves.
 */
export function* sortedPlaces<Line extends ReportLine>(
  lines: readonly Line[],
  sort: readonly SortKey[],
  table: ColumnTable<Line>,
  fallback: ((a: Line, b: Line) => number) | undefined,
): Steps<Uint32Array> {
  const comparisons: PlaceComparison[] = [];
  for (const key of sort) comparisons.push(yield* keyComparison(lines, key, table));
  if (fallback) comparisons.push(comparisonAt(lines, fallback));
  return yield* placesInOrder(lines.length, comparisons);
}

/** Compares the items that stand in two places. */
export function comparisonAt<Item>(
  items: readonly Item[],
  compare: (a: Item, b: Item) => number,
): PlaceComparison {
  return (a, b) => {
    const [left, right] = [items[a], items[b]];
    return left === undefined || right === undefined ? 0 : compare(left, right);
  };
}

/** Compares texts of a list by their places in it, where thousands share a few of them: only these are compared. */
export function sharedTextComparison(texts: readonly string[]): PlaceComparison {
  const ranks = new Map<string, number>();
  let last = '';
  for (const text of [...new Set(texts)].sort(compareText)) {
    // Texts that the order doesn't tell apart have one rank.
    ranks.set(text, ranks.size && compareText(last, text) === 0 ? (ranks.get(last) ?? 0) : ranks.size);
    last = text;
  }
  const rankAt = Float64Array.from(texts, text => ranks.get(text) ?? 0);
  return (a, b) => (rankAt[a] ?? 0) - (rankAt[b] ?? 0);
}

/**
 * The places of so many items in the order of the first comparison that tells two of them apart; those that none does
 * stay as given.
 */
export function* placesInOrder(
  count: number,
  [first, ...others]: readonly PlaceComparison[],
): Steps<Uint32Array> {
  const places = new Uint32Array(count);
  for (let place = 0; place < count; place += 1) places[place] = place;
  if (!first) return places;
  if (!others.length) return yield* sortedInRuns(places, first);
  return yield* sortedInRuns(places, (a, b) => {
    let difference = first(a, b);
    for (let key = 0; !difference && key < others.length; key += 1) difference = others[key]?.(a, b) ?? 0;
    return difference;
  });
}

/** Sorts short runs and then merges each two neighbours into one, so that no step takes long. */
function* sortedInRuns(places: Uint32Array, compare: PlaceComparison): Steps<Uint32Array> {
  const count = places.length;
  const isAtOnce = yield;
  if (isAtOnce || count <= RUN_LENGTH) return places.sort(compare);
  for (let start = 0; start < count; start += RUN_LENGTH) {
    places.subarray(start, start + RUN_LENGTH).sort(compare);
    yield;
  }
  let sorted = places;
  let free: Uint32Array = new Uint32Array(count);
  for (let length = RUN_LENGTH; length < count; length *= 2) {
    for (let start = 0; start < count; start += 2 * length) {
      const middle = Math.min(start + length, count);
      const end = Math.min(middle + length, count);
      let left = start;
      for (let at = start; at < end; at += RUN_LENGTH) {
        left = mergeSome(sorted, free, { at, left, middle, end }, compare);
        yield;
      }
    }
    [sorted, free] = [free, sorted];
  }
  return sorted;
}

interface Merge {
  /** The place to write to. */
  at: number;
  /** Where the first run goes on; it ends at `middle`, where the second one begins. */
  left: number;
  middle: number;
  end: number;
}

/** Merges as much as one step may; answers where the first run goes on. */
function mergeSome(
  from: Uint32Array,
  to: Uint32Array,
  { at, left, middle, end }: Merge,
  compare: PlaceComparison,
): number {
  const stop = Math.min(at + RUN_LENGTH, end);
  let first = left;
  let second = middle + at - left;
  for (let next = at; next < stop; next += 1) {
    const one = from[first] ?? 0;
    const other = from[second] ?? 0;
    if (first < middle && (second >= end || compare(one, other) <= 0)) {
      to[next] = one;
      first += 1;
    } else {
      to[next] = other;
      second += 1;
    }
  }
  return first;
}

/** What a column sorts by where that isn't its text. */
function numberOf<Line extends ReportLine>(column: ListColumn<Line>) {
  if ('figure' in column) return column.figure;
  return 'rank' in column ? column.rank : undefined;
}

function* keyComparison<Line extends ReportLine>(
  lines: readonly Line[],
  { key, desc }: SortKey,
  table: ColumnTable<Line>,
): Steps<PlaceComparison> {
  const column = table[key];
  const figureOf = column && numberOf(column);
  if (figureOf) {
    const figures = new Float64Array(lines.length);
    yield* visitEach(lines, (line, place) => {
      const figure = figureOf(line, key);
      // A figure that nobody knows, such as a missing price, stands last either way.
      figures[place] = Number.isNaN(figure) ? Infinity : figure * (desc ? -1 : 1);
    });
    return (a, b) => (figures[a] ?? 0) - (figures[b] ?? 0);
  }
  const isName = key === 'item';
  const texts: string[] = [];
  yield* visitEach(lines, line => {
    texts.push(isName ? line.name : textToCompare(line.text[key]));
  });
  const compare = yield* placeComparisonInSteps(texts);
  const inDirection: PlaceComparison = desc ? (a, b) => compare(b, a) : compare;
  return isName ? inDirection : (a, b) => Number(!texts[a]) - Number(!texts[b]) || inDirection(a, b);
}

/**
 * The text that lines are compared by. Batch dates are written with the day first, and stand in the order of the
 * calendar.
 */
function textToCompare(text = ''): string {
  return parseShownDate(text) || text;
}

/**
 * The places in the order of their whole numbers, the first list before the next. The numbers lie near each other, so
 * that no two of them need comparing.
 */
export function placesByNumbers(...lists: readonly Uint32Array[]): Uint32Array {
  let places: Uint32Array = Uint32Array.from(lists[0] ?? [], (_, place) => place);
  for (const numbers of lists.toReversed()) places = steadilySorted(places, numbers);
  return places;
}

function steadilySorted(places: Uint32Array, numbers: Uint32Array): Uint32Array {
  const least = numbers.reduce((some, number) => Math.min(some, number), numbers[0] ?? 0);
  const most = numbers.reduce((some, number) => Math.max(some, number), 0);
  /** For each number, where the next place with it goes. */
  const next = new Uint32Array(most - least + 2);
  for (const number of numbers) next[number - least + 1] = (next[number - least + 1] ?? 0) + 1;
  for (let at = 1; at < next.length; at += 1) next[at] = (next[at] ?? 0) + (next[at - 1] ?? 0);
  const sorted = new Uint32Array(places.length);
  for (const place of places) {
    const number = (numbers[place] ?? 0) - least;
    const at = next[number] ?? 0;
    sorted[at] = place;
    next[number] = at + 1;
  }
  return sorted;
}
