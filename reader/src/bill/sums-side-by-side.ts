import { asLetters, lineText, type TextLine } from '../page/text-lines';
import { type Column, columnAt } from './column';
import { MONEY } from './figures';
import { APART, segments } from './segments';
import { kindNamed } from './sum-kinds';

/** Some bills have their sums side by side, each amount under its words. */
export function oneBelowTheOther(below: TextLine[]): TextLine[] {
  const lines: TextLine[] = [];
  for (const [index, line] of below.entries()) {
    const over = lines.at(-1);
    const next = below[index + 1];
    // Tables of taxes have more rows than one.
    const sums = over && isOfAmounts(line) && !(next && isOfAmounts(next)) ? withWordsOver(line, over) : [];
    if (sums.length) lines.splice(-1, 1, ...sums);
    else lines.push(line);
  }
  return lines;
}

function isOfAmounts({ words }: TextLine): boolean {
  const amounts = words.filter(({ text }) => MONEY.test(text));
  return amounts.length > 1 && words.every(({ text }) => /^\W*\d[\d,.]*\W*$/.test(text));
}

function withWordsOver(line: TextLine, over: TextLine): TextLine[] {
  if (over.words.some(({ text }) => MONEY.test(text))) return [];
  const columns = line.words.map(({ left, right }): Column => ({ left, right, heading: '', kind: '' }));
  // The more sums there are, the nearer they stand to each other.
  const parts = [APART, 0.7]
    .map(apart => segments(over, apart))
    .find(({ length }) => length === columns.length);
  const sums = line.words.map((amount, index) => {
    const nearest = over.words.filter(word => columnAt(columns, word) === columns[index]);
    return { ...line, words: [...(parts?.[index] ?? nearest), amount] };
  });
  const kinds = sums.map(({ words }) => kindNamed(lineText({ words: words.slice(0, -1) })));
  return kinds.includes('net') && kinds.every(kind => kind !== undefined) ? sums : [];
}

/** "CGST", "SGST" and "Grand Total" on one line, and no amounts. */
export function namesTotal(line: TextLine): boolean {
  const text = asLetters(lineText(line)).toLowerCase();
  return (
    /[csi]gst/.test(text) &&
    /\b(grand|net|payable|invoice|bill)\b/.test(text) &&
    !line.words.some(word => MONEY.test(word.text))
  );
}
