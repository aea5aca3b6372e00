import type { PlacedWord } from '../page/level';
import { asLetters, inCapitals, lineText, type TextLine } from '../page/text-lines';
import { readDay } from './printed-dates';
import { segments } from './segments';

const NUMBER =
  /\b(?:[il]nvoice|[il]nv|bi(?: ?[l1]){0,2})\.? ?(?:(?:n[o0]|num|number)\b|#)(?:\W*(?:&|and|\/)\W*(?:date|dt)\b)?[.: #-]*/i;
/** With nothing else in the cell: "Doc. No. GHS/12", "Bill C-3745". Behind the "No. 45," of an address more follows. */
const WHOLE_CELL = /^\W*(?:(?:doc(?:ument)?\W*)?n[o0]\b|bi[l1i]{2}\b|[il]nvoice\b)[\W_]*(\w[\w/-]*)\.?$/i;
export const DATE = /\b(?:invoice|inv|bill)? ?(?:d ?ate|d ?ated|dt)\b[.: -]*/i;
const ONLY_DATE = /^\W*\d{1,2}([-/. ]?[a-z]{3,9}[-/. ]?|[-/. ]\d{1,2}[-/. ])\d{2,4}\W*$/i;
const OTHER_DATE = /due|ack|order|challan|expiry|l\.?r|delivery|supply|e-?way/i;
/** Web services print "# INV-0042" under the word invoice. */
const BEHIND_HASH = /^#[\s:]*([\w/-]*\d[\w/-]*)$/;
/** Behind a number, or the label of the next cell in its place. */
const NEXT_DATE = /(^|\s)(\w+\W+)?(dated?|dt)\b.*$|\s\/?\s*\d{1,2}[-/.]\d{1,2}[-/.]\d{2,4}$/i;
/** "DC No : 5512" or a GSTIN, under the label of a number that was left out. */
const OTHER_NUMBER = /[a-z]\W+no\b|gstin|\d{2}[a-z]{5}\d{4}[a-z]/i;

export function readBillNumber(above: TextLine[]): string {
  // "26-27/4529" is a number that looks like a date.
  const isNumber = (text: string) =>
    /\d/.test(text) && !OTHER_NUMBER.test(text) && !(ONLY_DATE.test(text) && readDay(text));
  const labelled = valueAt(above, NUMBER, text => isNumber(text.replace(NEXT_DATE, '')));
  const alone = textsOf(above).flatMap(text =>
    [WHOLE_CELL, BEHIND_HASH].flatMap(pattern => pattern.exec(text)?.[1] ?? []),
  );
  const number = labelled.replace(NEXT_DATE, '') || alone.find(isNumber);
  return inCapitals((number ?? '').replace(/[^\w)]+$/, '').replaceAll(' ', ''));
}

export function readBillDate(above: TextLine[]): string {
  const labelled = valueAt(above, DATE, text => readDay(text) !== '', OTHER_DATE);
  if (labelled) return readDay(labelled);
  // One without a label counts where no other stands beside it.
  const dates = new Set(textsOf(above).flatMap(text => (ONLY_DATE.test(text) && readDay(text)) || []));
  return dates.size === 1 ? ([...dates][0] ?? '') : '';
}

function textsOf(lines: TextLine[]): string[] {
  return lines.flatMap(line => segments(line).map(words => lineText({ words })));
}

/** In lines of text: a value stands this far under its label at most. */
const FARTHEST_UNDER = 2.5;

/** What stands behind a label, right of it or under it. */
function valueAt(lines: TextLine[], label: RegExp, fits: (text: string) => boolean, unless?: RegExp): string {
  for (const [index, line] of lines.entries()) {
    const parts = segments(line);
    for (const [place, words] of parts.entries()) {
      const text = lineText({ words });
      const found = label.exec(asLetters(text));
      if (!found || unless?.test(text.slice(0, found.index + found[0].length))) continue;
      const behind = text.slice(found.index + found[0].length);
      const right = lineText({ words: parts[place + 1] ?? [] }).replace(/^[\s:.-]+/, '');
      const named = wordsAt(words, found.index, found.index + found[0].trimEnd().length);
      const below = lines
        .slice(index + 1, index + 3)
        .filter(({ y }) => y - line.y <= FARTHEST_UNDER * line.height)
        .map(next => lineText({ words: wordsUnder(named, line, next) }));
      const value = [behind, right, ...below].find(fits);
      if (value) return value;
    }
  }
  return '';
}

/** The words that a part of their text is in. */
function wordsAt(words: PlacedWord[], from: number, to: number): PlacedWord[] {
  let end = -1;
  return words.filter(({ text }) => {
    const start = end + 1;
    end = start + text.length;
    return end > from && start < to;
  });
}

/** Cells stand close beside each other: the value begins under its label, and ends where the next label begins. */
function wordsUnder(label: PlacedWord[], labels: TextLine, { words }: TextLine): PlacedWord[] {
  const [left, right] = [label[0]?.left ?? 0, label.at(-1)?.right ?? 0];
  const next = labels.words.find(word => word.left >= right)?.left ?? Number.POSITIVE_INFINITY;
  const under = words.filter(word => word.left > left - word.height && word.left < next - 0.4 * word.height);
  if ((under[0]?.left ?? right) >= right) return [];
  const end = under.findIndex(
    (word, index) => index > 0 && word.left - (under[index - 1]?.right ?? 0) >= 0.6 * word.height,
  );
  return end < 0 ? under : under.slice(0, end);
}
