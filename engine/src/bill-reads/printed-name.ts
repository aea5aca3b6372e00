import { type Measure, measureOf, packTokens } from '@zarvo/bill-model/bill-read/measures';

/** A name as a bill prints it. Bills leave out blanks, so words are found anywhere in the text. */
export interface PrintedName {
  text: string;
  /** Where words can end, by where they begin. */
  words: ReadonlyMap<number, readonly number[]>;
  /** The same of packs, such as 20 X 250 GM. */
  packs: ReadonlyMap<number, readonly number[]>;
  measures: Measure[];
}

const NUMBER = /^\d+(\.\d+)?$/;

export function readPrintedName(printed: string): PrintedName {
  const tokens = packTokens(printed);
  const words = new Map<number, number[]>();
  const packs = new Map<number, number[]>();
  const measures: Measure[] = [];
  let at = 0;
  for (const [index, token] of tokens.entries()) {
    const end = at + token.length;
    add(words, at, end);
    for (const pack of packsAt(tokens, index)) {
      add(packs, at + pack.from, at + pack.to);
      measures.push(...pack.measures);
      // A number before it had lost its blank.
      if (pack.from) add(words, at, at + pack.from);
    }
    at = end;
  }
  return { text: tokens.join(''), words, packs, measures };
}

function add(places: Map<number, number[]>, from: number, to: number): void {
  const ends = places.get(from);
  if (ends) ends.push(to);
  else places.set(from, [to]);
}

interface PrintedPack {
  /** Counted from the beginning of the token. */
  from: number;
  to: number;
  measures: Measure[];
}

/** 250 GM; and 20 X 250 GM, which is also told of as 5000 g. */
function packsAt(tokens: readonly string[], index: number): PrintedPack[] {
  const [first = '', second = '', third = '', fourth = ''] = tokens.slice(index, index + 4);
  if (!NUMBER.test(first)) return [];
  const length = first.length + second.length;
  const single = splitsOf(first).flatMap(from => {
    const measure = measureOf(Number(first.slice(from)), second);
    return measure && measure.amount <= LARGEST_PACK ? { from, to: length, measures: [measure] } : [];
  });
  if (single.length) return single;
  const part = second === 'X' && NUMBER.test(third) && measureOf(Number(third), fourth);
  if (!part) return [];
  const whole = { ...part, amount: part.amount * Number(first) };
  return [{ from: 0, to: length + third.length + fourth.length, measures: [part, whole] }];
}

/** 200 litres or kilograms: what seems to hold more is two numbers. */
const LARGEST_PACK = 200_000;

/** Where the number of a pack can begin: 18-46-050KG is DAP of 18-46-0 in 50 kg. */
function splitsOf(number: string): number[] {
  if (number.includes('.') || (number.length < 5 && !number.startsWith('0'))) return [0];
  return [...number].flatMap((digit, index) => (digit === '0' ? [] : index));
}

/** What a product is called, and what bills may say beside it. */
export interface ProductWords {
  own: readonly string[];
  beside: ReadonlySet<string>;
}

const BESIDE_ANY = [
  ...'BAG BAGS BOTTLE BOTTLES BTL BOX CAN CASE DRUM JAR NOS PACK PCS PKT PKTS POUCH TIN'.split(' '),
  ...'FERTILISER FERTILIZER FUNGICIDE HERBICIDE INSECTICIDE PESTICIDE SEED SEEDS WEEDICIDE'.split(' '),
];

/** A brand is enough without the substance that its name goes on with. */
export function ownWords(name: string, technical: string): string[] {
  const words = packTokens(name);
  const substance = new Set(packTokens(technical));
  const brand = words.filter(word => !substance.has(word));
  return brand.length ? brand : words;
}

export function besideWords(...names: string[]): Set<string> {
  return new Set([...names.flatMap(packTokens), ...BESIDE_ANY]);
}

const MOST_WORDS = 12;

/**
 * Whether a printed name says all that names the product, and nothing that another product would be called. Words may
 * be shortened, but for the first: TEJ is another brand than TEJA.
 */
export function isNamed(printed: PrintedName, { own, beside }: ProductWords): boolean {
  const { text, packs } = printed;
  // A name in another script has no words here.
  if (own.length === 0 || own.length > MOST_WORDS) return false;
  const all = 2 ** own.length - 1;
  const seen = new Set<number>();

  /** `found` has a bit for each of the product's own words. */
  const restFits = (at: number, found: number): boolean => {
    if (at === text.length) return found === all;
    const state = at * (all + 1) + found;
    if (seen.has(state)) return false;
    seen.add(state);
    for (const [index, word] of own.entries()) {
      const bit = 2 ** index;
      const ends = found & bit ? [] : index === 0 ? endsInFull(printed, word, at) : endsOf(printed, word, at);
      if (ends.some(end => restFits(end, found | bit))) return true;
    }
    if (packs.get(at)?.some(end => restFits(end, found))) return true;
    for (const word of beside) {
      if (endsOf(printed, word, at).some(end => restFits(end, found))) return true;
    }
    return false;
  };
  return restFits(0, 0);
}

/** Whether a word stands anywhere in the text; quick, for it is asked of every product. */
export function mayHold({ text, words }: PrintedName, word: string): boolean {
  if (NUMBER.test(word) || text.includes(word)) return true;
  for (const [at, ends] of words) {
    if (text[at] === word[0] && ends.some(end => isShortened(text.slice(at, end), word))) return true;
  }
  return false;
}

/** Numbers and short words only count where they stand alone: 5 isn't in 50, nor EC in SECTOR. */
function endsInFull({ text, words }: PrintedName, word: string, at: number): number[] {
  if (NUMBER.test(word))
    return (words.get(at) ?? []).filter(end => Number(text.slice(at, end)) === Number(word));
  if (!text.startsWith(word, at)) return [];
  const end = at + word.length;
  return word.length > 2 || words.get(at)?.includes(end) ? [end] : [];
}

function endsOf(printed: PrintedName, word: string, at: number): number[] {
  const { text, words } = printed;
  const shortened = (words.get(at) ?? []).filter(end => isShortened(text.slice(at, end), word));
  return [...endsInFull(printed, word, at), ...shortened];
}

const SHORTEST = 3;

/** Cut off, as IMIDACL, or without vowels, as GLD. */
function isShortened(printed: string, word: string): boolean {
  if (printed.length < SHORTEST || printed.length >= word.length || printed[0] !== word[0]) return false;
  return !NUMBER.test(word) && (word.startsWith(printed) || leavesOutVowels(printed, word));
}

function leavesOutVowels(printed: string, word: string): boolean {
  let at = 0;
  for (const letter of word) {
    if (letter === printed[at]) at++;
    else if (!'AEIOU'.includes(letter)) return false;
  }
  return at === printed.length;
}
