import type { PlacedWord } from '../page/level';
import type { TextLine } from '../page/text-lines';
import { overlaps } from './column';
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

/** Pads have a narrow column for the paise: "1,055" and "50" under "Rs." and "Ps." are one amount. */
export function withPaiseBeside(lines: TextLine[]): TextLine[] {
  const titles = lines.findIndex(({ words }) => paiseTitle(words) !== undefined);
  const title = paiseTitle(lines[titles]?.words ?? []);
  if (!title) return lines;
  return lines.map((line, index) => {
    const [rupees, paise] = line.words.slice(-2);
    const isSplit =
      index > titles &&
      rupees &&
      paise &&
      /^[\d,]+$/.test(rupees.text) &&
      /^\d\d$/.test(paise.text) &&
      overlaps(title, paise);
    return isSplit ? { ...line, words: [...line.words.slice(0, -2), joinPaise(rupees, paise)] } : line;
  });
}

function paiseTitle(words: PlacedWord[]): PlacedWord | undefined {
  const [before, last] = words.slice(-2);
  return /^rs\W*$/i.test(before?.text ?? '') && /^p(s|aise)?\W*$/i.test(last?.text ?? '') ? last : undefined;
}

function joinPaise(rupees: PlacedWord, paise: PlacedWord): PlacedWord {
  const point = { text: '.', certainty: 1, other: '', twin: 0, blank: 0, place: 1 };
  return {
    ...rupees,
    text: `${rupees.text}.${paise.text}`,
    characters: [...rupees.characters, point, ...paise.characters],
    certainty: Math.min(rupees.certainty, paise.certainty),
    right: paise.right,
  };
}
