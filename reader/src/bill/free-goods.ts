import { asLetters, lineText, type TextLine } from '../page/text-lines';
import { MONEY } from './figures';
import { takeRemarks } from './remarks';
import { segments } from './segments';
import { PACK } from './units';

// Some bills print free goods on a line of their own under those that are paid for: "Urea 45 KG (FREE)" and how many,
// with a price of 0.00 or none.

const UNIT = `(?:${PACK}|units?)`;
const SCHEME = '\\bsch(?:eme)?\\b[\\s:.-]*';
const FREE = '(?:free(?: ?goods)?|f\\.?o\\.?c)';
/** What is said of free goods behind a name or under it; gloves of a "Free Size" are none. */
const GIVEN = new RegExp(
  `[\\s(+]*(?:${SCHEME})?(?:${[
    // "(3 Nos Free)"
    `\\b(\\d+) ?${UNIT}[\\s.]*${FREE}`,
    // "+ 3 Free"
    `(?<=[(+] ?|${SCHEME})(\\d+) ?${FREE}(?: ?${UNIT})?`,
    // "(FREE 3 NOS)"; "Weed Free 3 Nos" is a name.
    `(?<=[(+:] ?)${FREE}[\\s.]*(\\d+) ?${UNIT}`,
  ].join('|')})\\b(?! ?[a-z])[\\s.)]*`,
  'im',
);
const PARTS = `\\d+ ?(?:${UNIT}[ .]*)?\\+ ?\\d+`;
const GIVEN_FREE = `(?: ?${UNIT})?[ .]*${FREE}\\b`;
/** "Scheme: 10+1" and "10+1 Nos Free" say for how many one is given, not whether it came. */
const RATIO = new RegExp(
  `[\\s(]*(?:${SCHEME}(${PARTS})(?:${GIVEN_FREE})?|(?<![\\w:.-])(${PARTS})${GIVEN_FREE})[\\s.)]*`,
  'i',
);

const GIVING = `${FREE}|bonus`;
const BESIDE = `(?:${GIVING}|sch(?:eme)?|goods|qty|${UNIT}|[^\\w%\\n])*`;
/** A line of its own that says nothing else: "Free Goods : 2 Nos", "(Free 2)", "Sch : 2 Pcs". */
const GIVEN_BELOW = new RegExp(
  `^(?=.*(?:${GIVING}|sch.*(?:qty|${UNIT})))${BESIDE}(\\d+(?:\\.0+)?)${BESIDE}$`,
  'im',
);

interface ToldGoods {
  /** How many are given. */
  free: number;
  /** Such as 10+1; mostly empty. */
  scheme: string;
}

/** Takes what is said of free goods out of a name; `rest` is the name before and behind it. */
export function takeFreeGoods(name: string): ToldGoods & { rest: string } {
  const [text = '', ...schemes] = RATIO.exec(name) ?? [];
  const named = name.replace(text, '\n');
  const [remark = '', ...numbers] = GIVEN_BELOW.exec(named) ?? GIVEN.exec(named) ?? [];
  return {
    free: Number(numbers.find(Boolean) ?? 0),
    scheme: schemes.find(Boolean)?.replace(/[^\d+]/g, '') ?? '',
    rest: named.replace(remark, ' ').trim(),
  };
}

const WORDS = '(free|foc|scheme|bonus)\\b( ?(goods|qty|item))?\\W*';
/** Nothing but their number stands behind the words; a toll-free one is a telephone's. */
const LINE = new RegExp(`(?<!toll\\W?)\\b${WORDS}[\\d. ]*\\d( ?(nos|bags?))?\\W*$`, 'i');
const END = new RegExp(`[\\s(-]*\\b${WORDS}$`, 'i');
/** In names such as "Weed Free" the word stands otherwise. */
const INSIDE = new RegExp(
  `(?<!toll)[(-] ?(\\d+ ?)?(free|foc|scheme)\\b|\\bfree ?goods|(?<![a-z])${UNIT}[\\s.]*${FREE}\\b|(?<!toll\\W?)\\bfree[\\s.]*\\S{1,3} ?${UNIT}\\b`,
  'i',
);

export function isFreeLine(line: TextLine): boolean {
  const text = asLetters(lineText(line));
  // In one piece it's said of the goods above: the number of these stands in its column.
  const isRemark = segments(line).some(words => takeFreeGoods(lineText({ words })).free > 0);
  return (
    LINE.test(text) &&
    !isRemark &&
    !takeRemarks(text).remarks.free &&
    !line.words.some(word => MONEY.test(word.text))
  );
}

export function tellsOfFreeGoods(name: string): boolean {
  return INSIDE.test(asLetters(name));
}

/** The goods' own name. */
export function withoutFree(description: string): string {
  return description.slice(0, END.exec(asLetters(description))?.index);
}
