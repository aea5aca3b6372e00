import type { PlacedWord } from '../page/level';
import type { TextLine } from '../page/text-lines';
import { type Column, headed } from './column';
import type { ColumnKind } from './headings';

/** Of the rows: so many words may reach over a border, and fewer beside names, which are the longest. */
const MOST_CROSSED = 0.5;
const MOST_NAMES_CROSSED = 0.2;
/** In so many rows a column holds something; free goods and discounts are rare. */
const LEAST_HELD = 0.3;
const RARE: readonly (ColumnKind | '')[] = ['free', 'discount'];
/** These stand beside others of their kind. */
const IN_PAIRS: readonly (ColumnKind | '')[] = ['gst rate', 'discount'];
/** What a border that isn't between the headings counts, in words crossed for each height of the letters. */
const OUTSIDE = 0.05;

/**
 * Where a long name reaches as far as a long figure begins, or two figures touch, there is no white between their
 * columns. Their headings still stand apart: the border is where it crosses the fewest words.
 */
export function splitByHeadings(
  column: Column,
  over: PlacedWord[],
  lines: TextLine[],
  rowCount: number,
): Column[] {
  const headings = apart(over);
  const cells = lines
    .map(({ words }) => words.filter(({ left, right }) => right > column.left - 1 && left < column.right + 1))
    .filter(words => words.length > 0);
  const borders = headings
    .slice(1)
    .flatMap((_, index) => findBorders(column, headings, index + 1, { cells, rowCount }));
  if (borders.length === 0) return [{ ...column, ...headed(over) }];
  const { at, place } = borders.reduce((best, border) => (border.cost < best.cost ? border : best));
  return [
    ...splitByHeadings({ ...column, right: at - 1 }, headings.slice(0, place).flat(), lines, rowCount),
    ...splitByHeadings({ ...column, left: at + 1 }, headings.slice(place).flat(), lines, rowCount),
  ];
}

/** It goes on with the heading before it: "Lot No." */
const NUMBER = /^n[o0]\W*$/i;
/** Words of one heading stand no further apart, in heights of their letters. */
export const NEXT_WORD = 0.9;

/** Words that stand above each other are of one heading, as are "Product Name & Packing" and "Description / HSN". */
function apart(words: PlacedWord[]): PlacedWord[][] {
  const headings: PlacedWord[][] = [];
  for (const word of words.toSorted((a, b) => a.left - b.left)) {
    const last = headings.at(-1);
    const goesOn =
      last &&
      (word.left < rightOf(last) - 0.2 * word.height ||
        (NUMBER.test(word.text) && word.left < rightOf(last) + NEXT_WORD * word.height) ||
        /[&/]$/.test(last.at(-1)?.text ?? '') ||
        /^[&/]$/.test(word.text));
    if (goesOn) last.push(word);
    else headings.push([word]);
  }
  return headings;
}

interface Border {
  at: number;
  /** How many headings stand left of it. */
  place: number;
  cost: number;
}

function findBorders(
  column: Column,
  headings: PlacedWord[][],
  place: number,
  { cells, rowCount }: { cells: PlacedWord[][]; rowCount: number },
): Border[] {
  const [before = [], after = []] = headings.slice(place - 1, place + 1);
  const kinds = [headings.slice(0, place), headings.slice(place)].map(part => headed(part.flat()).kind);
  const [first = '', next = ''] = kinds;
  if (!first || !next || (first === next && !IN_PAIRS.includes(first))) return [];
  // Numbers that stick to names are told apart from these later.
  if (first === 'serial' && next === 'name') return [];

  const most = rowCount * (kinds.includes('name') ? MOST_NAMES_CROSSED : MOST_CROSSED);
  const fewest = (kind: ColumnKind | '') => (RARE.includes(kind) ? 1 : LEAST_HELD * rowCount);
  const rowsWith = (test: (word: PlacedWord) => boolean) => cells.filter(words => words.some(test)).length;
  const found: Border[] = [];
  const end = Math.min(column.right, rightOf(after));
  for (let at = Math.max(column.left, leftOf(before)); at <= end; at++) {
    const crossed = rowsWith(({ left, right }) => left < at - 1 && right > at + 1);
    if (crossed > most) continue;
    if (rowsWith(({ right }) => right <= at + 1) < fewest(first)) continue;
    if (rowsWith(({ left }) => left >= at - 1) < fewest(next)) continue;
    const outside = Math.max(0, rightOf(before) - at, at - leftOf(after));
    found.push({ at, place, cost: crossed + (OUTSIDE * outside) / (before[0]?.height ?? 1) });
  }
  return found;
}

function leftOf(words: PlacedWord[]): number {
  return Math.min(...words.map(({ left }) => left));
}

function rightOf(words: PlacedWord[]): number {
  return Math.max(...words.map(({ right }) => right));
}

const SHORTEST = 3;

/** Two cells with hardly any white between them are read as one word: "38089199TN-47681". */
export function cutAtBorders(line: TextLine, columns: Column[]): TextLine {
  return { ...line, words: line.words.flatMap(word => cut(word, columns)) };
}

function cut(word: PlacedWord, columns: Column[]): PlacedWord[] {
  const { length } = word.text;
  const step = (word.right - word.left) / length;
  for (const [index, column] of columns.entries()) {
    const next = columns[index + 1];
    if (!next || [column, next].some(({ kind }) => !kind || kind === 'name')) continue;
    const at = Math.round(((column.right + next.left) / 2 - word.left) / step);
    const isInside = at >= SHORTEST && length - at >= SHORTEST;
    if (isInside && next.left - column.right <= word.height)
      return [part(word, 0, at), ...cut(part(word, at, length), columns)];
  }
  return [word];
}

function part(word: PlacedWord, from: number, to: number): PlacedWord {
  const step = (word.right - word.left) / word.text.length;
  return {
    ...word,
    text: word.text.slice(from, to),
    characters: word.characters.slice(from, to),
    left: word.left + from * step,
    right: word.left + to * step,
  };
}
