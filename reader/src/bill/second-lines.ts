import type { PlacedWord } from '../page/level';
import type { TextLine } from '../page/text-lines';
import { type Column, columnAt, overlaps } from './column';
import { findColumns } from './columns';
import { MONEY } from './figures';
import { type ColumnKind, kindOf } from './headings';

// Many bills print two lines of text for each of theirs: the goods with their figures, and under them the batch, its
// dates and the MRP. These stand in columns of their own, with headings under those of the goods, or without any.

export interface SecondLines {
  lines: TextLine[];
  columns: Column[];
  /** What each word of such a line is. */
  columnOf(word: PlacedWord, line: TextLine): Column | undefined;
  /** The headings and lines of the goods alone. */
  titles: TextLine[];
  goods: TextLine[];
}

const PARTICULARS: readonly (ColumnKind | '')[] = ['batch', 'made', 'expiry', 'list price', 'hsn'];
const AMOUNTS: readonly (ColumnKind | '')[] = ['amount', 'taxable'];
const DATE = /^\W*((\d{1,2}|[a-z]{3})[-/']\d{2,4}|\d{1,2}[-/.]\d{1,2}[-/.]\d{2,4})\W*$/i;
const CODE = /^(?=.*\d.*\d)[a-z\d/-]{3,}$/i;

/** The MRP; a rate has its amount beside it. */
const MOST_PRICES = 1;

export function findSecondLines(body: TextLine[], titles: TextLine[]): SecondLines {
  const headings = titles.filter(line => isUnderOthers(line, titles));
  const first = titles.filter(line => !headings.includes(line));
  const named = first.flatMap(({ words }) => words).sort((a, b) => b.right - a.right);
  const amounts = named.filter(({ text }) => AMOUNTS.includes(kindOf(text)));
  const isAmount = (word: PlacedWord) =>
    MONEY.test(word.text) &&
    (amounts.length ? amounts : named.slice(0, 1)).some(title => overlaps(title, word));
  const isSecond = ({ words }: TextLine) =>
    !words.some(isAmount) &&
    words.filter(({ text }) => MONEY.test(text)).length <= MOST_PRICES &&
    (headings.length ? tellsParticulars(words) : areParticulars(words));
  const lines = body.filter(isSecond);
  if (!lines.length || !headings.length) {
    const goods = body.filter(line => !lines.includes(line));
    const left = lines.length ? first : titles;
    return { lines, columns: Object.values(UNNAMED), columnOf: columnByText, titles: left, goods };
  }
  const columns = findColumns(lines, lines, headings);
  const columnOf = (word: PlacedWord) => columnAt(columns, word);
  // Left of a date may stand the rest of a name, under no heading, or the name under a number of the goods.
  const isUnnamed = (word: PlacedWord) => columnOf(word)?.kind === '';
  const isName = (word: PlacedWord, { words }: TextLine) =>
    columnOf(word)?.kind === 'name' ||
    (isUnnamed(word) && words.some(other => isUnnamed(other) && /^[a-z]{2,}\W*$/i.test(other.text)));
  const part = (line: TextLine, ofName: boolean) => ({
    ...line,
    words: line.words.filter(word => isName(word, line) === ofName),
  });
  return {
    lines: lines.map(line => part(line, false)),
    columns,
    columnOf,
    titles: first,
    goods: body
      .map(line => (lines.includes(line) ? part(line, true) : line))
      .filter(({ words }) => words.length > 0),
  };
}

/** "BATCH MFG EXP" under "ITEM NAME"; "Dt." under "Exp" is the rest of one heading. */
function isUnderOthers(line: TextLine, titles: TextLine[]): boolean {
  const above = titles.filter(({ y }) => y < line.y - line.height / 2).flatMap(({ words }) => words);
  return line.words.some(word => {
    const kind = kindOf(word.text);
    const over = above.filter(title => overlaps(title, word)).map(({ text }) => kindOf(text));
    return PARTICULARS.includes(kind) && over.some(other => other !== '' && other !== kind);
  });
}

function tellsParticulars(words: PlacedWord[]): boolean {
  return words.some(({ text }) => DATE.test(text) || MONEY.test(text)) || areCodes(words);
}

function areCodes(words: PlacedWord[]): boolean {
  return words.length === 1 && words.every(({ text }) => CODE.test(text) && !/^\d+[a-z]+$/i.test(text));
}

function areParticulars(words: PlacedWord[]): boolean {
  return (
    words.some(({ text }) => DATE.test(text)) &&
    words.every(({ text }) => [DATE, MONEY, CODE].some(pattern => pattern.test(text)))
  );
}

const unnamed = (kind: ColumnKind): Column => ({ left: 0, right: 0, heading: '', kind });
const UNNAMED = {
  batch: unnamed('batch'),
  made: unnamed('made'),
  expiry: unnamed('expiry'),
  price: unnamed('list price'),
};

/** Of two dates the first is that on which the goods were made. */
function columnByText(word: PlacedWord, { words }: TextLine): Column {
  if (MONEY.test(word.text)) return UNNAMED.price;
  if (!DATE.test(word.text)) return UNNAMED.batch;
  return words.findLast(({ text }) => DATE.test(text)) === word ? UNNAMED.expiry : UNNAMED.made;
}
