import { GSTIN_PATTERN, isPossibleGstin } from '@zarvo/values/gstin';
import { STATES } from '@zarvo/values/states';
import type { TextLine } from '../page/text-lines';

export interface FoundGstin {
  gstin: string;
  line: TextLine;
  /** Where it begins, from the left. */
  left: number;
  /** Read clearly, or proved by its check character: another GSTIN, however like it, is somebody else's. */
  isSure: boolean;
}

const LENGTH = 15;
/** What each place holds: a digit, a letter, the letter Z, or either. */
const FORM = '99AAAAA9999A*Z*';
const LIKE_DIGITS: Readonly<Record<string, string>> = {
  O: '0',
  Q: '0',
  D: '0',
  I: '1',
  L: '1',
  Z: '2',
  S: '5',
  G: '6',
  B: '8',
};
const LIKE_LETTERS: Readonly<Record<string, string>> = {
  '0': 'O',
  '1': 'I',
  '2': 'Z',
  '5': 'S',
  '6': 'G',
  '8': 'B',
  '7': 'Z',
};
const ALIKE = ['0OQD', '1ILT', '2Z7', '5S', '6G', '8B', 'UV', 'MNW', 'CG', 'EF', 'PR', 'KX', '49A', '38'];
/** Below this, a character may be one that looks like it. */
const CLEAR = 0.9;
/** More changes than this, and it's something else that has 15 characters. */
const MOST_MENDED = 3;

/** The GSTINs of a page, from the top. One whose check character doesn't fit is given as it was read. */
export function findGstins(lines: TextLine[]): FoundGstin[] {
  const found: FoundGstin[] = [];
  for (const line of lines) {
    const letters = line.words.flatMap(word =>
      // In narrow print a J looks like a bracket.
      [...word.text].map(text => ({ text: text === ')' ? 'J' : text.toUpperCase(), word })),
    );
    const kept = letters.filter(({ text }) => /[0-9A-Z]/.test(text));
    for (let start = 0; start + LENGTH <= kept.length; start++) {
      const read = kept.slice(start, start + LENGTH);
      const isClear = read.every(({ word }) => word.certainty >= CLEAR);
      const gstin = gstinOf(read.map(({ text }) => text).join(''), isClear);
      if (!gstin) continue;
      const isSure = isClear || isPossibleGstin(gstin);
      found.push({ gstin, line, left: read[0]?.word.left ?? 0, isSure });
      start += LENGTH - 1;
    }
  }
  return found;
}

function gstinOf(read: string, isClear: boolean): string {
  const shaped = [...read].map((character, index) => shapeLike(FORM[index] ?? '', character)).join('');
  const changes = [...read].filter((character, index) => character !== shaped[index]).length;
  if (changes > MOST_MENDED || !GSTIN_PATTERN.test(shaped) || !STATES[shaped.slice(0, 2)]) return '';
  if ((isClear && !changes) || isPossibleGstin(shaped)) return shaped;
  // A pin code and the telephone number behind it can be bent into the form, too, and mended until they fit.
  if (changes > 1) return '';
  const mended = new Set<string>();
  for (const [index, character] of [...shaped].entries()) {
    for (const other of ALIKE.filter(group => group.includes(character)).join('')) {
      const tried = shaped.slice(0, index) + other + shaped.slice(index + 1);
      if (isPossibleGstin(tried)) mended.add(tried);
    }
  }
  const [only] = mended;
  if (mended.size === 1 && only) return only;
  return changes ? '' : shaped;
}

function shapeLike(form: string, character: string): string {
  if (form === '9') return LIKE_DIGITS[character] ?? character;
  if (form === 'A' || form === 'Z') return LIKE_LETTERS[character] ?? character;
  return character;
}
