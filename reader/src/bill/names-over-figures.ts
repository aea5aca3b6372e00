import type { PlacedWord } from '../page/level';
import { type TextLine, textLines } from '../page/text-lines';
import { type Column, overlaps } from './column';
import { MONEY, readFigure } from './figures';

// Slips of a till have each name on a line of its own, over its figures: "Atrazine 50% WP 500 GM", and under it
// "40 x 163.95" and the amount.

/** In place of a column of names. */
export const WHOLE_LINE: Column = { left: 0, right: 0, heading: '', kind: 'name' };

/** The words of such names; none where names stand beside their figures. */
export function namesOverFigures(items: TextLine[], lines: TextLine[]): Set<PlacedWord> {
  const hasOwnName = ({ words }: TextLine) => words.some(({ text }) => /[a-z]{4}/i.test(text));
  if (items.filter(hasOwnName).length * 2 > items.length) return new Set();
  const above = items.map(item => lines[lines.indexOf(item) - 1]);
  const isOver = (line: TextLine, item: TextLine) =>
    item.words.filter(word => readFigure(word) && line.words.some(over => overlaps(over, word))).length > 1;
  const names = above.flatMap((line, index) => {
    const item = items[index];
    return line && item && !items.includes(line) && isName(line)
      ? [{ line, isOver: isOver(line, item) }]
      : [];
  });
  const isUsual = names.filter(name => name.isOver).length * 2 > items.length;
  return new Set(isUsual ? names.flatMap(({ line }) => line.words) : []);
}

function isName({ words }: TextLine): boolean {
  return words.some(({ text }) => /[a-z]{3}/i.test(text)) && !words.some(({ text }) => MONEY.test(text));
}

/** The lines of each row's name: those between its figures and the figures above. */
export function namesAbove(words: PlacedWord[], figures: number[]): TextLine[][] {
  const lines = textLines(words);
  return figures.map((figure, index) =>
    lines.filter(({ y }) => y < figure && y > (figures[index - 1] ?? Number.NEGATIVE_INFINITY)),
  );
}
