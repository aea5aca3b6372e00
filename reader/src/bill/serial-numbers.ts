import type { PlacedWord } from '../page/level';
import type { TextLine } from '../page/text-lines';

/** Where names begin, and whether they do so under each other. */
export interface NameStart {
  left: number;
  isSame: boolean;
}

/** What is read of the column before: the line's number, a ruled line or a lone 0. */
const STRAY = /^([\dIlUOo|./]{1,4}|\d{1,3}[A-Z])$/;
/** The same where it sticks to the name. */
const STUCK = /^[\dIl|]{1,4}(?=[A-Za-z]{2})/;
/** A number that was read as letters, and the ruled line behind it. */
const STRAY_LETTERS = /^.{1,2}$/;
const UNCLEAR = 0.5;
const FEWEST_NUMBERED = 3;

/** Of centred names some begin far more to the right. */
export function nameStart(lefts: number[], height: number): NameStart {
  const sorted = lefts.toSorted((a, b) => a - b);
  const [left = 0, other = 0] = [0.25, 0.75].map(part => sorted[Math.floor(part * sorted.length)] ?? 0);
  return { left, isSame: other - left < height };
}

export function isSerial(word: PlacedWord, start: NameStart): boolean {
  if (!isLeftOf(word, start)) return false;
  if (STRAY.test(word.text)) return true;
  const isApart = word.right < start.left + 0.3 * word.height || word.certainty < UNCLEAR;
  return start.isSame && STRAY_LETTERS.test(word.text) && isApart;
}

/** The rest of a word that begins with its line's number: in line 4 "425KG" says 25 KG. */
export function withoutSerial(word: PlacedWord, start: NameStart, line: number): PlacedWord {
  if (!isLeftOf(word, start)) return word;
  const { text } = word;
  const isNumber = text.startsWith(String(line)) && text !== String(line);
  return { ...word, text: isNumber ? text.slice(String(line).length) : text.replace(STUCK, '') };
}

/** Where the numbers stick to most names, these begin with them. "20:20:0:13" is a name in line 2, too. */
export function withoutNumbers(names: TextLine[][]): TextLine[][] {
  const isNumbered = ([first]: TextLine[], index: number) =>
    new RegExp(`^${index + 1}(?![\\d:.,-])`).test(first?.words[0]?.text ?? '');
  if (names.length < FEWEST_NUMBERED || names.filter(isNumbered).length * 2 < names.length) return names;
  return names.map((lines, index) => {
    const [first, ...others] = lines;
    if (!first || !isNumbered(lines, index)) return lines;
    const [word, ...rest] = first.words;
    const text = word?.text.slice(String(index + 1).length);
    return [{ ...first, words: word && text ? [{ ...word, text }, ...rest] : rest }, ...others];
  });
}

function isLeftOf(word: PlacedWord, { left }: NameStart): boolean {
  return word.left < left - 0.5 * word.height;
}
