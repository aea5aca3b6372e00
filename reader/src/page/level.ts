import { median } from '../median';
import type { ReadCharacter } from '../text/read-text';
import type { Point } from '../text/rectangle';
import { solveEquations } from './solve-equations';
import type { Word } from './words';

/** A word with its place on the flat page: rows are level and columns upright there. */
export interface PlacedWord {
  text: string;
  /** Of the least certain character. */
  certainty: number;
  characters: ReadCharacter[];
  left: number;
  right: number;
  y: number;
  height: number;
}

/** Shorter pieces of text don't tell their slope well. */
const LONG = 5;
const STEPS = 12;
const MOST_LEAN = 0.4;

/** Takes out how the page was held. */
export function placeWords(words: Word[]): PlacedWord[] {
  const middle = { x: median(words.map(({ left }) => left.x)), y: median(words.map(({ left }) => left.y)) };
  const slopeAt = fitSlope(words, middle);
  const levelled = words.map(word => ({
    word,
    left: { x: word.left.x, y: followSlope(word.left, middle.x, slopeAt) },
    right: { x: word.right.x, y: followSlope(word.right, middle.x, slopeAt) },
  }));
  const figures = levelled.filter(({ word }) => /\d[.,]\d\d$/.test(textOf(word))).map(({ right }) => right);
  // Names and codes begin under each other: without them nothing tells how columns lean on the left.
  const beginnings = levelled
    .filter(({ word }) => word.isFirst && /^([A-Za-z]{3}|\d{6}(\d\d)?$)/.test(textOf(word)))
    .map(({ left }) => left);
  const stand = uprightBy([...figures, ...beginnings], middle);
  return levelled.map(({ word, left, right }) => ({
    text: textOf(word),
    certainty: Math.min(...word.characters.map(({ certainty }) => certainty)),
    characters: word.characters,
    left: stand(left),
    right: stand(right),
    y: (left.y + right.y) / 2,
    height: word.height,
  }));
}

function textOf({ characters }: Word): string {
  return characters.map(({ text }) => text).join('');
}

type Slope = (point: Point) => number;

/** How steeply rows run at a place: a + b·x + c·y fits a flat page seen from anywhere. */
function fitSlope(words: Word[], middle: Point): Slope {
  let kept = words
    .filter(({ pieceWidth, height }) => pieceWidth > LONG * height)
    .map(word => ({
      x: word.left.x - middle.x,
      y: word.left.y - middle.y,
      slope: Math.tan(word.angle),
      weight: word.pieceWidth,
    }));
  let [a, b, c] = [median(words.map(({ angle }) => Math.tan(angle))), 0, 0];
  // Stamps and slanted remarks stand out from the second round on.
  for (const mostOff of [0.2, 0.05, 0.03]) {
    kept = kept.filter(({ x, y, slope }) => Math.abs(slope - (a + b * x + c * y)) < mostOff);
    if (kept.length < 8) break;
    [a, b, c] = leastSquares(kept);
  }
  return ({ x, y }) => a + b * (x - middle.x) + c * (y - middle.y);
}

function leastSquares(
  points: { x: number; y: number; slope: number; weight: number }[],
): [number, number, number] {
  // Normal equations with a little pull towards a page that lies flat, for when all text stands in one place.
  const pull = 1e4 * points.reduce((sum, { weight }) => sum + weight, 0);
  const rows = [
    [0, 0, 0, 0],
    [0, pull, 0, 0],
    [0, 0, pull, 0],
  ];
  for (const { x, y, slope, weight } of points) {
    const values = [1, x, y, slope];
    for (const [index, row] of rows.entries()) {
      for (let column = 0; column < 4; column++) {
        row[column] = (row[column] ?? 0) + weight * (values[index] ?? 0) * (values[column] ?? 0);
      }
    }
  }
  const [a = 0, b = 0, c = 0] = solveEquations(rows);
  return [a, b, c];
}

/** The height at which the row through this point crosses the middle of the page. */
function followSlope(from: Point, middle: number, slopeAt: Slope): number {
  let { x, y } = from;
  const step = (middle - x) / STEPS;
  for (let count = 0; count < STEPS; count++) {
    const half = { x: x + step / 2, y: y + (slopeAt({ x, y }) * step) / 2 };
    y += slopeAt(half) * step;
    x += step;
  }
  return y;
}

/** Makes columns upright: right is the lean under which most right edges of figures stand over each other. */
function uprightBy(edges: Point[], middle: Point): (point: Point) => number {
  const standing = (lean: number, spread: number) => (point: Point) =>
    point.x - (lean + (spread * (point.x - middle.x)) / 1000) * (point.y - middle.y);
  let best = { lean: 0, spread: 0, score: -1 };
  const tryOut = (lean: number, spread: number) => {
    const places = Float64Array.from(edges, standing(lean, spread)).sort();
    let score = 0;
    for (let index = 1; index < places.length; index++) {
      score += Math.max(0, 1 - ((places[index] ?? 0) - (places[index - 1] ?? 0)) / 4);
    }
    if (score > best.score) best = { lean, spread, score };
  };
  for (let lean = -MOST_LEAN; lean <= MOST_LEAN; lean += 0.01) {
    for (let spread = -0.2; spread <= 0.2; spread += 0.02) tryOut(lean, spread);
  }
  const { lean, spread } = best;
  for (let fine = -0.01; fine <= 0.01; fine += 0.002) {
    for (let wide = -0.02; wide <= 0.02; wide += 0.005) tryOut(lean + fine, spread + wide);
  }
  return standing(best.lean, best.spread);
}
