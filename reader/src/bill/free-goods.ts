import { asLetters, lineText, type TextLine } from '../page/text-lines';
import { MONEY } from './figures';
import { takeRemarks } from './remarks';
import { segments } from './segments';
import { PACK } from './units';

// Some bills print free goods on a line of their own under those that are paid for: "Urea 45 KG (FREE)" and how many,
// with a price of 0.00 or none.

const UNIT = `(?:${PACK}|units?)`;
const SCHEME = '\\b(?:sch(?:eme)?|offer)\\b[\\s:.-]*';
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
/** "Scheme: 10+1", "10+1 Nos Free" or a line "10+1" under a name say for how many one is given, not whether it came. */
const RATIO = new RegExp(
  `[\\s(]*(?:${SCHEME}(${PARTS})(?:${GIVEN_FREE})?|(?<![\\w:.-])(${PARTS})${GIVEN_FREE}|(?<=\\n\\(?)(${PARTS})(?=\\)?(?:\\n|$)))[\\s.)]*`,
  'i',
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
  const named = text ? name.replace(text, '\n') : name;
  const below = named.split('\n').slice(1).find(freeGoodsBelow);
  const [remark = '', ...numbers] = below ? [below, freeGoodsBelow(below)] : (GIVEN.exec(named) ?? []);
  return {
    free: Number(numbers.find(Boolean) ?? 0),
    scheme: schemes.find(Boolean)?.replace(/[^\d+]/g, '') ?? '',
    rest: named.replace(remark, ' ').trim(),
  };
}

const GIVING = `(?:${FREE}|bonus)`;
const TELLS = new RegExp(`${GIVING}|sch(eme)?\\b.*(qty|\\d ?${UNIT})`, 'i');
const BESIDE = new RegExp(`${GIVING}|sch(eme)?|offer|with|qty|${UNIT}`, 'gi');

/** What a line under a name says that says nothing else: "Free Goods : 2 Nos", "(Free 2)", "Sch : 2 Pcs". */
export function freeGoodsBelow(line: string): number {
  const number = TELLS.test(line) && /^[^\w%]*(\d+(?:\.0+)?)[^\w%]*$/.exec(line.replace(BESIDE, ' '));
  return number ? Number(number[1]) : 0;
}

/** Whether the words are no goods, nor a heading. */
export function isFreeRemark(text: string): boolean {
  return takeFreeGoods(text).free > 0 || freeGoodsBelow(text) > 0;
}

const WORDS = '(free|foc|scheme|bonus)\\b( ?(goods|qty|item))?\\W*';
/** Nothing but their number stands behind the words; a toll-free one is a telephone's. */
const LINE = new RegExp(`(?<!toll\\W?)\\b${WORDS}[\\d. ]*\\d( ?(nos|bags?))?\\W*$`, 'i');
const END = new RegExp(`[\\s(-]*\\b${WORDS}$`, 'i');
const UNIT_OR_DOZEN = `(?:${UNIT}|do?z(?:en)?)`;
const COUNTED = `(?:${UNIT_OR_DOZEN}[\\s.]*)?`;
/** What may be said of them, also behind a name. "Weed Free", "Free Size" and the "1" before "Bonus" tell of none. */
const INSIDE = new RegExp(
  [
    '(?<!toll)[(-] ?(free|foc|scheme)\\b',
    `\\b(${GIVING}|sch(eme)?) ?(goods|qty|of cost)\\b`,
    `(?<![a-z])${UNIT}[\\s.]*${GIVING}\\b`,
    // "Buy 10 Get 2 Free", and "2 KG Free" on a line of its own
    `(?<=[a-z].*[ (+])\\d{1,2} ?${COUNTED}${GIVING}\\b(?! ?[a-z])`,
    `^\\W*\\d+ ?[a-z]+ ${GIVING}\\W*$`,
    // "Offer : 2 Nos", also with a digit that was misread
    `(?<!toll\\W?)\\b(free|foc|scheme|sch|offer|extra)[\\s:.-]*\\S{1,3} ?${UNIT_OR_DOZEN}\\b`,
    // "FOC: 2", "Free Bags 2", but not "Free 2 KG"
    `(?<=[a-z].*\\b)(?<!toll\\W?)${GIVING}\\b[\\s:.-]*${COUNTED}[\\s:.-]*\\d{1,2}(\\.0+)?( ?${UNIT}\\b|(?= |$)(?! ?[a-z]+\\b))`,
    '\\bsch(eme)? ?: ?\\d{1,2}(?= |$)',
  ].join('|'),
  'i',
);

export function isFreeLine(line: TextLine): boolean {
  const text = asLetters(lineText(line));
  // In one piece it's said of the goods above: the number of these stands in its column.
  const isRemark = segments(line).some(words => isFreeRemark(lineText({ words })));
  return (
    LINE.test(text) &&
    !isRemark &&
    !takeRemarks(text).remarks.free &&
    !line.words.some(word => MONEY.test(word.text))
  );
}

export function tellsOfFreeGoods(line: string): boolean {
  return INSIDE.test(asLetters(line)) || freeGoodsBelow(line) > 0;
}

/** The goods' own name. */
export function withoutFree(description: string): string {
  return description.slice(0, END.exec(asLetters(description))?.index);
}
