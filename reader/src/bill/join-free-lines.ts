import { asLetters, lineText, type TextLine } from '../page/text-lines';
import type { RowTexts } from './describe-row';
import { MONEY } from './figures';
import { withoutFree } from './free-goods';
import type { SolvedRow } from './solve-row';

interface DescribedRow extends SolvedRow {
  texts: RowTexts;
}

/** Free goods come with the line above that calls them the same; others stay a line without a price. */
export function joinFreeLines<Item extends DescribedRow>(items: Item[]): Item[] {
  const joined: Item[] = [];
  for (const item of items) {
    const { figures, texts, state } = item;
    const goods = { ...texts, description: withoutFree(texts.description) };
    const last = joined.at(-1);
    if (state !== 'printed' || figures.rate > 0) joined.push(item);
    else if (last && isSame(last.texts, goods)) {
      const free = last.row.free + figures.quantity;
      joined[joined.length - 1] = { ...last, row: { ...last.row, free } };
    } else joined.push({ ...item, texts: goods });
  }
  return joined;
}

const FREE_TABLE = /^\W*(free|foc|bonus|scheme)\b|\b(free|scheme) ?(goods|items?|qty|quantity)\b/i;
/** Letters that tell a name from most others. */
const TELLING = 8;

/** Which goods are named again in a small table of free ones `below` the others: how many came, the user has to say. */
export function findGivenBelow(below: TextLine[]): (texts: RowTexts) => boolean {
  const isTitle = (line: TextLine) =>
    FREE_TABLE.test(asLetters(lineText(line))) && !line.words.some(({ text }) => MONEY.test(text));
  const start = below.findIndex(isTitle);
  const given = start < 0 ? [] : below.slice(start).map(line => lettersOf(lineText(line)));
  return ({ description, batch }) =>
    [lettersOf(description).slice(0, TELLING), lettersOf(batch)].some(
      text => text.length > 2 && given.some(line => line.includes(text)),
    );
}

/** Blanks come and go, and free goods may be printed without their pack and batch. */
function isSame(paid: RowTexts, free: RowTexts): boolean {
  const name = lettersOf(free.description + free.printed_pack);
  const whole = lettersOf(paid.description + paid.printed_pack);
  const hasName = name !== '' && whole.startsWith(name) && /^(\d|$)/.test(whole.slice(name.length));
  return hasName && (!free.batch || lettersOf(free.batch) === lettersOf(paid.batch));
}

function lettersOf(text: string): string {
  const letters = text.toUpperCase().replace(/[^A-Z0-9]/g, '');
  return letters.replace(/[IL]/g, '1').replaceAll('O', '0');
}
