import { runAtOnce, type Steps, visitEach } from './steps';

/** Made at its first use: it takes some 10 ms, and every thread of every process reads this file at its start. */
let collator: Intl.Collator | undefined;

/** The one order of names everywhere: case and accents don't count, runs of digits compare as numbers. */
export function compareText(a: string, b: string): number {
  collator ??= new Intl.Collator('en-IN', { numeric: true, sensitivity: 'base' });
  return collator.compare(a, b);
}

/** Plain order of the characters' codes: for dates, ids and registers that go by code, not for readers of names. */
export function compareCodeOrder<Value extends string | number>(a: Value, b: Value): number {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}

/**
 * Compares the texts of a list by their places in it, in the order of `compareText` but several times as fast:
 * sorting 100,000 names takes near two million comparisons.
 */
export function placeComparison(texts: readonly string[]): PlaceComparison {
  return runAtOnce(placeComparisonInSteps(texts));
}

export type PlaceComparison = (a: number, b: number) => number;

export function* placeComparisonInSteps(texts: readonly string[]): Steps<PlaceComparison> {
  if (!texts.every(text => PLAIN.test(text))) return (a, b) => compareText(texts[a] ?? '', texts[b] ?? '');
  const signs = [...SIGNS].sort(compareText);
  const numbered = numberedComparison(texts, signs);
  if (numbered) return numbered;
  const keys: string[] = [];
  yield* visitEach(texts, text => {
    keys.push(orderKey(text, signs));
  });
  return (a, b) => compareCodeOrder(keys[a] ?? '', keys[b] ?? '');
}

/**
 * For texts that all end with their only number, as those of bills do: they compare by what stands before it, and then
 * by the number, without a key for each text. Others have no such comparison.
 */
function numberedComparison(texts: readonly string[], signs: readonly string[]): PlaceComparison | undefined {
  const numbers = new Float64Array(texts.length);
  const series = new Uint32Array(texts.length);
  const known = new Map<string, number>();
  for (const [place, text] of texts.entries()) {
    const start = endingNumberStart(text);
    const before = text.slice(0, start);
    const digits = text.length - start;
    if (!digits || digits > MOST_EXACT_DIGITS) return undefined;
    if (!known.has(before)) {
      if (/\d/.test(before)) return undefined;
      known.set(before, known.size);
    }
    series[place] = known.get(before) ?? 0;
    numbers[place] = Number(text.slice(start));
  }
  // Any number will do here: whatever it is, it stands between signs and letters.
  const keys = [...known.keys()].map(before => orderKey(`${before}0`, signs));
  return (a, b) => {
    const [one = 0, other = 0] = [series[a], series[b]];
    const bySeries = one === other ? 0 : compareCodeOrder(keys[one] ?? '', keys[other] ?? '');
    return bySeries || (numbers[a] ?? 0) - (numbers[b] ?? 0);
  };
}

function endingNumberStart(text: string): number {
  let start = text.length;
  while (start > 0 && isDigit(text.charCodeAt(start - 1))) start -= 1;
  return start;
}

function isDigit(code: number): boolean {
  return code >= 48 && code <= 57;
}

const MOST_EXACT_DIGITS = 15;
const PLAIN = /^[ -~]*$/;
const SIGNS = '!"#$%&\'()*+,-./:;<=>?@[\\]^_`{|}~';
const FIRST_SIGN = '!'.charCodeAt(0);
const FIRST_NUMBER = 'A'.charCodeAt(0);
const MOST_DIGITS = 31;

/**
 * A text whose characters' codes stand in the collator's order: signs, then numbers, the shorter first, then
 * letters. Numbers take the places that capital letters leave free.
 */
function orderKey(text: string, signs: readonly string[]): string {
  return text
    .toLowerCase()
    .replace(/0*(\d+)|[^a-z ]/g, (sign, digits?: string) =>
      digits
        ? String.fromCharCode(FIRST_NUMBER + Math.min(digits.length, MOST_DIGITS)) + digits
        : String.fromCharCode(FIRST_SIGN + signs.indexOf(sign)),
    );
}
