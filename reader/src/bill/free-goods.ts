import { asLetters, lineText, type TextLine } from '../page/text-lines';
import { MONEY } from './figures';
import { takeRemarks } from './remarks';

// Some bills print free goods on a line of their own under those that are paid for: "Urea 45 KG (FREE)" and how many,
// with a price of 0.00 or none.

const WORDS = '(free|foc|scheme|bonus)\\b( ?(goods|qty|item))?\\W*';
/** Nothing but their number stands behind the words; a toll-free one is a telephone's. */
const LINE = new RegExp(`(?<!toll\\W?)\\b${WORDS}[\\d. ]*\\d( ?(nos|bags?))?\\W*$`, 'i');
const END = new RegExp(`[\\s(-]*\\b${WORDS}$`, 'i');
/** In names such as "Weed Free" the word stands otherwise. */
const INSIDE = /(?<!toll)[(-] ?(free|foc|scheme)\b|\bfree ?goods/i;

export function isFreeLine(line: TextLine): boolean {
  const text = asLetters(lineText(line));
  return (
    LINE.test(text) && !takeRemarks(text).remarks.free && !line.words.some(word => MONEY.test(word.text))
  );
}

export function tellsOfFreeGoods(name: string): boolean {
  return INSIDE.test(asLetters(name));
}

/** The goods' own name. */
export function withoutFree(description: string): string {
  return description.slice(0, END.exec(asLetters(description))?.index);
}
