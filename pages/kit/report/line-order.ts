import { parseBatchDate } from '@zarvo/values/batch-dates';
import { placeComparison } from '@zarvo/values/text-order';
import type { SortKey } from '~/runtime/search/sort-keys';
import type { Figures } from '../figures/sum-figures';

/** What a line is sorted by. */
interface SortableLine {
  readonly name: string;
  readonly text: Readonly<Record<string, string>>;
  readonly figures: Readonly<Figures>;
}

type PlaceComparison = (a: number, b: number) => number;

/**
 * The places of the lines in the order of the sort; those that neither it nor `fallback` tells apart stay as
 * given. Places sort several times as fast as the lines themselves.
 */
export function sortedPlaces<Line extends SortableLine>(
  lines: readonly Line[],
  sort: readonly SortKey[],
  figureKeys: readonly string[],
  fallback: ((a: Line, b: Line) => number) | undefined,
): Uint32Array {
  const places = new Uint32Array(lines.length);
  for (let place = 0; place < places.length; place += 1) places[place] = place;
  const comparisons = sort.map(key => keyComparison(lines, key, figureKeys));
  if (fallback) {
    comparisons.push((a, b) => {
      const [left, right] = [lines[a], lines[b]];
      return left === undefined || right === undefined ? 0 : fallback(left, right);
    });
  }
  const [first, ...others] = comparisons;
  if (!first) return places;
  if (!others.length) return places.sort(first);
  return places.sort((a, b) => {
    let difference = first(a, b);
    for (let key = 0; !difference && key < others.length; key += 1) difference = others[key]?.(a, b) ?? 0;
    return difference;
  });
}

function keyComparison(
  lines: readonly SortableLine[],
  { key, desc }: SortKey,
  figureKeys: readonly string[],
): PlaceComparison {
  if (figureKeys.includes(key)) {
    const figures = new Float64Array(
      lines.map(line => {
        const figure = line.figures[key] ?? 0;
        // A figure that nobody knows, such as a missing price, stands last either way.
        return Number.isNaN(figure) ? Infinity : figure * (desc ? -1 : 1);
      }),
    );
    return (a, b) => (figures[a] ?? 0) - (figures[b] ?? 0);
  }
  if (key === 'item') {
    const compare = placeComparison(lines.map(line => line.name));
    return desc ? (a, b) => compare(b, a) : compare;
  }
  const texts = lines.map(line => textToCompare(line.text[key]));
  const compare = placeComparison(texts);
  return (a, b) => Number(!texts[a]) - Number(!texts[b]) || (desc ? compare(b, a) : compare(a, b));
}

/**
 * The text that lines are compared by. Batch dates are written with the day first, and stand in the order of the
 * calendar.
 */
function textToCompare(text = ''): string {
  return parseBatchDate(text) || text;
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
