import type { PrintedBill } from '@zarvo/native-contract/control/bill-reads';
import { STATES } from '@zarvo/values/states';
import type { PlacedWord } from '../page/level';
import { asLetters, lineText, type TextLine } from '../page/text-lines';
import { DATE } from './number-and-date';
import { readDay } from './printed-dates';
import { segments } from './segments';

type SupplierDetails = Pick<
  PrintedBill,
  'supplier_name' | 'supplier_place' | 'supplier_phone' | 'supplier_address' | 'supplier_pincode'
>;

/** What a bill calls itself, printed larger than its supplier at times. */
const TITLE =
  /invoice|original|duplicate|triplicate|bill ?of|credit|cash|memo|estimate|copy|gstin|state ?(name|code)|delivery|di?e?spatch|terms|destination|irn\b|subject ?to/i;
/** Numbers and dates with their labels are printed as large as names. */
const NO_NAME = /\d{3}|#|\d\/\d/;
const PHONE = /(?:\+?91[- ]?|\b0)?([6-9]\d{4}[- ]?\d{5})\b/;
const PINCODE = /(?<!\d)([1-9]\d{2} ?\d{3})(?!\d)/;
/** Of the largest print. */
const AS_LARGE = 0.85;

interface Part {
  y: number;
  words: PlacedWord[];
  text: string;
}

/** The largest print at the top is the supplier's name; his address stands below it. */
export function describeSupplier(top: TextLine[]): SupplierDetails {
  const parts = top.flatMap(line =>
    segments(line).map(words => ({ y: line.y, words, text: lineText({ words }) })),
  );
  const names = parts.filter(isName);
  const largest = Math.max(0, ...names.map(({ words }) => heightOf(words)));
  const name = names.find(({ words }) => heightOf(words) > AS_LARGE * largest);
  const below = parts.filter(part => name && part.y > name.y && isUnder(part, name));
  const withoutPhone = below.map(part => ({ ...part, text: part.text.replace(PHONE, '') }));
  const last = withoutPhone.find(({ text }) => PINCODE.test(text));
  const [pincode = '', digits = ''] = PINCODE.exec(last?.text ?? '') ?? [];
  const address = withoutPhone
    .filter(({ y, text }) => y <= (last?.y ?? 0) && !TITLE.test(text) && !DATE.test(text))
    .map(({ text }) => text.replace(/[\s,]+$/, ''))
    .join(', ');
  return {
    supplier_name: name?.text.replace(/\s*&\s*/g, ' & ') ?? '',
    supplier_phone:
      PHONE.exec([...below, ...parts].map(({ text }) => text).join('\n'))?.[1]?.replace(/\D/g, '') ?? '',
    supplier_pincode: digits.replace(' ', ''),
    supplier_place: placeIn(last?.text.split(pincode)[0] ?? ''),
    supplier_address: (address.split(pincode)[0] ?? '').replace(/[\s,-]+$/, ''),
  };
}

function isName({ text }: Part): boolean {
  const letters = asLetters(text);
  return (
    /[a-z]{3}/i.test(letters) &&
    !readDay(text) &&
    ![TITLE, NO_NAME, DATE].some(
      pattern => pattern.test(letters) || pattern.test(letters.replaceAll(' ', '')),
    )
  );
}

function heightOf(words: PlacedWord[]): number {
  return words.reduce((sum, { height }) => sum + height, 0) / words.length;
}

/** Beside the supplier stand the bill's number and date, or the buyer. */
function isUnder({ words }: Part, name: Part): boolean {
  const [left, right] = [words[0]?.left ?? 0, words.at(-1)?.right ?? 0];
  return left < (name.words.at(-1)?.right ?? 0) && right > (name.words[0]?.left ?? 0);
}

/** Behind the street stands the place, also where the comma between them was lost. */
const STREET =
  /^.*\b(road|rd|street|st|lane|bazaa?r|area|yard|estate|compound|colony|chowk|circle|market|complex)\b(?=\s*[a-z]{3})/i;

/** What stands last before the pin code, but for the state. */
function placeIn(text: string): string {
  const states = new RegExp(`\\b(${Object.values(STATES).join('|')}|pin|code)\\b`, 'gi');
  const words = text
    .replace(states, ' ')
    .split(/[,;.]/)
    .map(part => part.replace(/[^A-Za-z ]/g, '').trim());
  return (words.findLast(part => part.length > 2) ?? '').replace(STREET, '').trim();
}
