import { toPaise } from '@zarvo/values/rounding';
import type { PlacedWord } from '../page/level';
import { asLetters, lineText, type TextLine } from '../page/text-lines';
import type { Discount } from './arithmetic';
import { type Column, columnAt } from './column';
import { MONEY, readFigure } from './figures';
import type { TableRow } from './table-rows';

// Ledger programs print what is taken off a line under it: "Less : Trade Discount 4 %" and "(-)608.30".

const TAKEN_OFF = /^\W*((trade|cash|special|spl)\W*)?(less|disc|rebate|scheme)/i;
const PERCENT = /(\d{1,2}(?:\.\d+)?) ?%/;

export interface LineDiscount {
  /** The line of text with what it's taken off. */
  from: TextLine;
  discount: Discount;
  /** Its amount, which stands under the line's. */
  word: PlacedWord;
  paise: number;
}

/** The discounts of single lines, by the lines of text that tell them. */
export function findLineDiscounts(
  body: TextLine[],
  isItem: (line: TextLine) => boolean,
): Map<TextLine, LineDiscount> {
  const found = new Map<TextLine, LineDiscount>();
  const last = body.findLast(line => isItem(line) && !tellsDiscount(line));
  let from: TextLine | undefined;
  let left = 0;
  for (const line of body) {
    const isDiscount = tellsDiscount(line);
    const word = line.words.findLast(({ text }) => MONEY.test(text));
    const paise = Math.abs(toPaise((word && readFigure(word)?.value) ?? 0));
    if (isItem(line) && !isDiscount) {
      [from, left] = [line, paise];
      continue;
    }
    if (!from || !word || !isDiscount) {
      if (paise) from = undefined;
      continue;
    }
    const percent = Number(PERCENT.exec(lineText(line))?.[1] ?? 0);
    const isShare = Math.abs((left * percent) / 100 - paise) <= 1;
    // Under the last line it may as well be taken off the whole bill.
    if (from === last && !isShare && (percent > 0 || found.size === 0)) break;
    const discount: Discount = isShare
      ? { type: 'percent', value: percent }
      : { type: 'amount', value: paise / 100 };
    found.set(line, { from, discount, word, paise });
    left -= paise;
  }
  return found;
}

/** Goods may be called so, too, but have a rate beside their amount. */
function tellsDiscount(line: TextLine): boolean {
  const amounts = line.words.filter(({ text }) => MONEY.test(text));
  return amounts.length === 1 && TAKEN_OFF.test(asLetters(lineText(line)));
}

/** The row with what is taken off under it, and with the amount that this leaves. */
export function withDiscounts(row: TableRow, own: LineDiscount[], columns: Column[]): TableRow {
  const column = own[0] && columnAt(columns, own[0].word);
  const figure = column && row.figures.get(column);
  if (!figure) return row;
  const paise = toPaise(figure.value) - own.reduce((sum, { paise }) => sum + paise, 0);
  return {
    ...row,
    discounts: own.map(({ discount }) => discount),
    figures: new Map(row.figures).set(column, { ...figure, value: paise / 100 }),
  };
}
