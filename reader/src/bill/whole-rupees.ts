import type { PlacedWord } from '../page/level';
import type { TextLine } from '../page/text-lines';
import { MONEY, readFigure } from './figures';
import { type ColumnKind, kindOf } from './headings';

const AMOUNTS: readonly (ColumnKind | '')[] = ['amount', 'taxable'];
/** "12,500" or "12,500/-" */
const WHOLE = /^([\d,]*\d)(\/[-=]?)?$/;

/**
 * Amounts are told by their paise, and small traders bill without any: "12 × 171 = 2,052". Where no line of the table
 * has some, what stands under the last heading of amounts gets them.
 */
export function withPaise(table: TextLine[], headings: TextLine[]): TextLine[] {
  if (table.some(({ words }) => words.some(({ text }) => MONEY.test(text)))) return table;
  const heading = headings
    .flatMap(({ words }) => words)
    .filter(({ text }) => AMOUNTS.includes(kindOf(text)))
    .sort((a, b) => b.right - a.right)[0];
  if (!heading) return table;
  const isAmount = (word: PlacedWord) =>
    WHOLE.test(word.text) &&
    readFigure(word) !== null &&
    word.right > heading.left &&
    word.left < heading.right + heading.height;
  return table.map(line => ({
    ...line,
    words: line.words.map(word =>
      isAmount(word) ? { ...word, text: word.text.replace(WHOLE, '$1.00') } : word,
    ),
  }));
}
