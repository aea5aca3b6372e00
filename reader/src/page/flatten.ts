import { median } from '../median';
import type { PlacedWord } from './level';
import { solveEquations } from './solve-equations';

// Paper curls at its edges and has folds: the amounts at the right then stand half a line above or below their rows.
// Neighbours tell how the rows bend, since most of them stand on one line.

/** In letters' heights, round after round: further up or down is another line. */
const SAME_ROW = [0.7, 0.55, 0.4];
/** The same to the right: further away there may be another table. */
const FARTHEST = 14;
/** What being off the line counts against being further away, when a word's neighbour is looked for. */
const OFF_LINE = 6;
const FEWEST_WORDS = 40;
const FEWEST_PAIRS = 30;

export function flatten(words: PlacedWord[]): PlacedWord[] {
  if (words.length < FEWEST_WORDS) return words;
  const shapes = bendsAt(words);
  let heights = words.map(({ y }) => y);
  for (const sameRow of SAME_ROW) {
    const pairs = neighbours(words, heights, sameRow);
    if (pairs.length < FEWEST_PAIRS) return words;
    const bend = fitBend(
      pairs.map(({ from, to }) => ({
        shape: (shapes[to] ?? []).map((value, index) => value - (shapes[from]?.[index] ?? 0)),
        // Of the first heights: what was found before is part of the whole.
        apart: (words[to]?.y ?? 0) - (words[from]?.y ?? 0),
        stillApart: (heights[to] ?? 0) - (heights[from] ?? 0),
      })),
      median(words.map(({ height }) => height)),
    );
    heights = words.map(({ y }, index) => y - along(bend, shapes[index]));
  }
  return words.map((word, index) => ({ ...word, y: heights[index] ?? word.y }));
}

interface Pair {
  from: number;
  to: number;
}

/**
 * Each word with the next one to its right on its line, by their places in the list. One that stands between two lines,
 * as figures beside a cell of two lines do, has none.
 */
function neighbours(words: PlacedWord[], heights: number[], sameRow: number): Pair[] {
  const placed = words
    .map((word, index) => ({ ...word, index, y: heights[index] ?? word.y }))
    .sort((a, b) => a.left - b.left);
  return placed.flatMap((word, place) => {
    const beside: (typeof placed)[number][] = [];
    for (let next = place + 1; next < placed.length; next++) {
      const other = placed[next] ?? word;
      const aside = other.left - word.right;
      if (aside > FARTHEST * word.height) break;
      if (aside >= -0.3 * word.height && Math.abs(other.y - word.y) <= sameRow * word.height)
        beside.push(other);
    }
    const distance = (other: PlacedWord) => other.left + OFF_LINE * Math.abs(other.y - word.y);
    const [nearest] = beside.sort((a, b) => distance(a) - distance(b));
    if (!nearest) return [];
    const isBetween = beside.some(
      other =>
        (other.y - word.y) * (nearest.y - word.y) < 0 &&
        other.left < nearest.right &&
        other.right > nearest.left,
    );
    return isBetween ? [] : [{ from: word.index, to: nearest.index }];
  });
}

/** Ways in which rows bend, at each word: slightly everywhere, more at an edge that curls, and not alike up and down. */
function bendsAt(words: PlacedWord[]): number[][] {
  const across = fromMiddle(words.map(({ left, right }) => (left + right) / 2));
  const down = fromMiddle(words.map(({ y }) => y));
  return words.map((_, index) => {
    const [x, y] = [across[index] ?? 0, down[index] ?? 0];
    const edge = (from: number, side: number) => Math.max(0, side * x - from) ** 2;
    return [x, x * x, edge(0.2, 1), edge(0.6, 1), edge(0.2, -1), edge(0.6, -1)].flatMap(value => [
      value,
      value * y,
      value * y * y,
    ]);
  });
}

/** From −1 at the one end to 1 at the other. */
function fromMiddle(places: number[]): number[] {
  const [least, most] = [Math.min(...places), Math.max(...places)];
  return places.map(place => (2 * (place - least)) / (most - least || 1) - 1);
}

interface Observed {
  shape: number[];
  apart: number;
  stillApart: number;
}

/** In letters' heights: pairs that are off by more weigh less, and from round to round that is said more strictly. */
const SPREADS = [0.8, 0.5, 0.3, 0.2, 0.1];
/** Towards no bend at all, for where there is hardly any text. */
const PULL = 0.0005;

function fitBend(observed: Observed[], height: number): number[] {
  let bend: number[] = [];
  for (const spread of SPREADS) {
    const size = observed[0]?.shape.length ?? 0;
    const equations = Array.from({ length: size }, (_, row) =>
      Array.from({ length: size + 1 }, (_, column) => (row === column ? PULL * observed.length : 0)),
    );
    for (const { shape, apart, stillApart } of observed) {
      const rest = bend.length ? apart - along(bend, shape) : stillApart;
      const weight = 1 / (1 + (rest / (spread * height)) ** 2);
      const values = [...shape, apart];
      for (const [row, equation] of equations.entries()) {
        const factor = weight * (shape[row] ?? 0);
        for (const [column, value] of values.entries())
          equation[column] = (equation[column] ?? 0) + factor * value;
      }
    }
    bend = solveEquations(equations);
  }
  return bend;
}

function along(bend: number[], shape: number[] = []): number {
  return bend.reduce((sum, value, index) => sum + value * (shape[index] ?? 0), 0);
}
