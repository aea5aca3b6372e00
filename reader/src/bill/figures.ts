import type { PlacedWord } from '../page/level';

/** A number as printed, with what stands at it. */
export interface Figure {
  value: number;
  decimals: number;
  /** Letters behind it, such as "KG" in "12KG", or "%". */
  unit: string;
  word: PlacedWord;
}

const FIGURE = /^[^\dA-Za-z]*?(\(?-?\)?)[₹:|]*((?:\d[\d,.]*)?\d)\.?(%|[A-Za-z]{1,6}\.?)?[)|\]]*$/;
/** Letters that the recogniser takes for digits and the other way round. */
const DIGITS: Readonly<Record<string, string>> = {
  O: '0',
  o: '0',
  l: '1',
  I: '1',
  '|': '1',
  S: '5',
  B: '8',
  Z: '2',
};

/** What ends with two decimals. */
export const MONEY = /\d[.,]\d\d\)?$/;
/** "Rs.500/-" is said of whole rupees. */
const RUPEES = /^(rs|inr)[.:]*(?=\d)|(?<=\d)\/[-=]?$/gi;

export function readFigure(word: PlacedWord): Figure | null {
  const [, sign = '', digits = '', unit = ''] = FIGURE.exec(mendDigits(word.text.replace(RUPEES, ''))) ?? [];
  if (!digits) return null;
  const number = readNumber(digits);
  return number && { ...number, value: sign.includes('-') ? -number.value : number.value, unit, word };
}

/** In a word that is digits for the most part, a lone letter between them is a digit, too. */
function mendDigits(text: string): string {
  const digits = text.replace(/\D/g, '').length;
  if (digits === 0 ? !/^[lI|]$/.test(text) : digits * 2 < text.length) return text;
  return text.replace(/[OolI|SBZ](?=[\d.,]|$)/g, (letter, place: number) =>
    place === 0 || /[\d.,]/.test(text[place - 1] ?? '') ? (DIGITS[letter] ?? letter) : letter,
  );
}

/** Points and commas get mixed up: what two digits at the end stand behind is the point. */
function readNumber(text: string): { value: number; decimals: number } | null {
  const parts = text.split(/[.,]+/);
  const last = parts.at(-1) ?? '';
  const hasPoint = parts.length > 1 && (last.length !== 3 || /\.\d{3}$/.test(text));
  const whole = (hasPoint ? parts.slice(0, -1) : parts).join('');
  if (whole.length > 11) return null;
  return { value: Number(hasPoint ? `${whole}.${last}` : whole), decimals: hasPoint ? last.length : 0 };
}

/** What the word says with one doubtful digit read the next best way, or with one that was lost. */
export function otherReadings(word: PlacedWord): number[] {
  const doubtful = word.characters.flatMap(({ other }, place) => {
    if (!/\d/.test(other)) return [];
    const text = word.text.slice(0, place) + other + word.text.slice(place + 1);
    return readFigure({ ...word, text })?.value ?? [];
  });
  return [...doubtful, ...withLostDigit(word.text)];
}

/** What "4,31,31.00" may be: the commas tell that a digit was lost, and where. */
function withLostDigit(text: string): number[] {
  const [, before = '', short = '', paise = ''] = /^(\d[\d,]*),(\d\d)(\.\d\d)$/.exec(text) ?? [];
  if (!short) return [];
  return [...'0123456789'].flatMap(digit =>
    [0, 1, 2].map(place =>
      Number(before.replaceAll(',', '') + short.slice(0, place) + digit + short.slice(place) + paise),
    ),
  );
}

/** Shorter ones stand at the end of others by chance. */
const WHOLE_FIGURE = 4;

/**
 * Whether a figure could have been read as this text: one character wrong or lost, its beginning cut off, or the end of
 * the column before in front of it.
 */
export function couldBe(value: number, decimals: number, text: string): boolean {
  const [wanted, found] = [value.toFixed(decimals).replace('.', ''), text.replace(/\D/g, '')];
  if (!found) return false;
  if (wanted === found) return true;
  if (found.length >= 3 && (wanted.endsWith(found) || wanted.startsWith(found))) return true;
  if (wanted.length >= WHOLE_FIGURE && found.endsWith(wanted)) return true;
  if (wanted.length <= 1) return false;
  return isOneApart(wanted, found);
}

/** One character wrong, lost or too many. */
export function isOneApart(a: string, b: string): boolean {
  const [long, short] = a.length >= b.length ? [a, b] : [b, a];
  if (long.length - short.length > 1) return false;
  let same = 0;
  while (same < short.length && long[same] === short[same]) same++;
  return long.slice(same + 1) === short.slice(long.length === short.length ? same + 1 : same);
}

const COMPLETE = /\d\.\d\d\)?$/;
/** Of the letters' height. */
const TOUCHING = 0.6;

/** A figure may have fallen apart at a blurred comma: "1," and "335.90". */
export function joinFigures(words: PlacedWord[]): PlacedWord[] {
  const joined: PlacedWord[] = [];
  for (const word of words) {
    const last = joined.at(-1);
    const isRest =
      last &&
      /^[\d,.]+$/.test(last.text) &&
      !COMPLETE.test(last.text) &&
      /^[\d,.]+\)?$/.test(word.text) &&
      word.left - last.right < TOUCHING * word.height &&
      Math.abs(word.y - last.y) < TOUCHING * word.height;
    if (isRest) joined[joined.length - 1] = join(last, word);
    else joined.push(word);
  }
  // What doesn't make an amount was two figures.
  return joined.flatMap(word =>
    COMPLETE.test(word.text) || words.includes(word)
      ? word
      : words.filter(({ left }) => left >= word.left && left < word.right),
  );
}

function join(first: PlacedWord, rest: PlacedWord): PlacedWord {
  return {
    ...rest,
    text: first.text + rest.text,
    characters: [...first.characters, ...rest.characters],
    certainty: Math.min(first.certainty, rest.certainty),
    left: first.left,
  };
}
