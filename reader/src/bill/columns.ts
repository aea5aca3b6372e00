import type { PlacedWord } from '../page/level';
import { hasDigits, type TextLine } from '../page/text-lines';
import { type Column, columnAt, headed, overlaps } from './column';
import { NEXT_WORD, splitByHeadings } from './column-borders';
import { kindOf } from './headings';
import { APART } from './segments';

/** Of the letters' height: narrower gaps are those between words. */
const NARROWEST_GAP = 0.18;
/** So many rows may reach into a gap: a stain, or a word that was placed badly. */
const STRAY_ROWS = 0.06;

/**
 * The columns of a table, told by the white between them and the headings over them. `rows` are the lines with the
 * amounts; in centred cells some columns only have something in the `lines` above and below these.
 */
export function findColumns(rows: TextLine[], lines: TextLine[], headings: TextLine[]): Column[] {
  const columns = betweenWhite(rows, lines);
  const named = joinFreeQuantity(headings.flatMap(line => line.words).sort((a, b) => a.left - b.left));
  // The lines' numbers stand first, but on a page that leans their heading may stand over the names.
  const [leftmost] = named;
  const serial = leftmost && kindOf(leftmost.text) === 'serial' ? leftmost : undefined;
  const over = shareHeadings(
    columns,
    named.filter(word => word !== serial),
  );
  return columns.flatMap((column, index) => {
    const words = over[index] ?? [];
    const split = (headingWords: PlacedWord[]) =>
      splitByHeadings(
        column,
        serial && index === 0 ? [serial, ...headingWords] : headingWords,
        lines,
        rows.length,
      );
    const own = withoutEmptyColumns(words, column);
    const apart = own.length < words.length ? split(words) : [];
    return apart.length > 1 ? apart : split(own);
  });
}

/** "Free Qty" beside "Qty" is one heading, though in narrow columns either word stands nearer to another figure. */
function joinFreeQuantity(named: PlacedWord[]): PlacedWord[] {
  // "Billed" is a heading of its own.
  const quantities = named.filter(({ text }) => kindOf(text) === 'quantity' && !/billed/i.test(text));
  if (quantities.length < 2) return named;
  const joined = [...named];
  for (const free of named.filter(({ text }) => kindOf(text) === 'free')) {
    const { left, right, y, height } = free;
    const quantity = quantities.find(
      word => word.left > left && word.left < right + NEXT_WORD * height && Math.abs(word.y - y) < height / 2,
    );
    if (!quantity) continue;
    const text = `${free.text} ${quantity.text}`;
    joined.splice(joined.indexOf(free), 1, { ...free, text, right: quantity.right });
    joined.splice(joined.indexOf(quantity), 1);
  }
  return joined;
}

/** The headings over each column. One that stands between two columns is of that which has no other known one. */
function shareHeadings(columns: Column[], named: PlacedWord[]): PlacedWord[][] {
  const over = columns.map(column => named.filter(word => columnAt(columns, word) === column));
  for (const [index, { right }] of columns.entries()) {
    const [words = [], next = []] = over.slice(index, index + 2);
    const beside = words.findIndex(({ left }) => left > right);
    if (beside > 0 && index + 1 < columns.length && headed(next).kind === '')
      over[index + 1] = [...words.splice(beside), ...next];
  }
  return over;
}

/** Over an empty column stands a heading, too, which the next one would take for its own. */
function withoutEmptyColumns(words: PlacedWord[], column: Column | undefined): PlacedWord[] {
  const own = words.filter(({ left, right }) => column && left <= column.right && right >= column.left);
  const goesOn = (word: PlacedWord) =>
    own.some(
      ({ left, right, height }) => word.left - right < APART * height && left - word.right < APART * height,
    );
  const findNext = () => words.find(word => !own.includes(word) && goesOn(word));
  for (let next = findNext(); next; next = findNext()) own.push(next);
  return headed(own).kind ? words.filter(word => own.includes(word)) : words;
}

function betweenWhite(rows: TextLine[], lines: TextLine[]): Column[] {
  // A long name may run on below the figures of its row.
  const words = lines.flatMap(line => (hasDigits(line) ? line.words : []));
  const start = Math.floor(Math.min(...words.map(({ left }) => left)));
  const end = Math.ceil(Math.max(...words.map(({ right }) => right)));
  const covered = new Uint16Array(Math.max(0, end - start) + 1);
  for (const { left, right } of words) {
    for (let x = Math.round(left); x <= Math.round(right); x++)
      covered[x - start] = (covered[x - start] ?? 0) + 1;
  }
  const height = rows.reduce((sum, row) => sum + row.height, 0) / rows.length;
  const [stray, narrowest] = [Math.floor(rows.length * STRAY_ROWS), height * NARROWEST_GAP];
  const columns: Column[] = [];
  let lastCovered = Number.NEGATIVE_INFINITY;
  for (const [index, count] of covered.entries()) {
    if (count <= stray) continue;
    const last = columns.at(-1);
    if (last && index - lastCovered <= narrowest) last.right = index + start;
    else columns.push({ left: index + start, right: index + start, heading: '', kind: '' });
    lastCovered = index;
  }
  return columns;
}

/** Of the letters' height: nearer than two columns stand to each other. */
const BLANK = 0.8;
/** "Qty (Free)" */
const FREE_BESIDE = /^\W*[(+/]\W*free/i;

/**
 * Where "2 Ctn 5 Nos" has its words under each other in all rows, they look like columns without headings, and "20 (2)"
 * like two columns; and the heading over "20 Nos" may stand over the unit.
 */
export function withWholeQuantities(columns: Column[], rows: TextLine[], height: number): Column[] {
  const hasFigures = ({ left, right }: Column) =>
    rows.some(({ words }) =>
      words.some(word => word.left <= right && word.right >= left && /\d/.test(word.text)),
    );
  const joined: Column[] = [];
  for (const column of columns) {
    const last = joined.at(-1);
    const isNear = last && column.left - last.right < BLANK * height;
    const isUnit = column.kind === 'quantity' && last?.heading === '' && !hasFigures(column);
    const isRest = !column.heading || FREE_BESIDE.test(column.heading);
    if (isNear && last.kind === 'quantity' && isRest)
      joined[joined.length - 1] = {
        ...last,
        right: column.right,
        heading: `${last.heading} ${column.heading}`.trim(),
      };
    else if (isNear && isUnit) joined[joined.length - 1] = { ...column, left: last.left };
    else joined.push(column);
  }
  return joined;
}

/**
 * Gives columns without headings those of the same table on another photo, which may be nearer or further away. A page
 * that isn't quite flat shifts them more and more, so each is looked for beside the one to its right.
 */
export function nameAlike(columns: Column[], named: Column[]): void {
  const [start, end] = [columns[0]?.left ?? 0, columns.at(-1)?.right ?? 0];
  const [from, to] = [named[0]?.left ?? 0, named.at(-1)?.right ?? 0];
  const placeThere = (x: number) => from + ((x - start) / (end - start)) * (to - from);
  let left = named;
  let shift = 0;
  let last: Column | undefined;
  for (const column of columns.toReversed()) {
    const there = { left: placeThere(column.left) + shift, right: placeThere(column.right) + shift };
    const other = columnAt(left, there);
    if (!other || (other !== left.at(-1) && !overlaps(other, there))) continue;
    // The words of long names look like columns of their own: the first has the heading.
    const isName = other.kind === 'name';
    if (isName && last?.kind === 'name') Object.assign(last, { heading: '', kind: '' });
    left = left.slice(0, left.indexOf(other) + Number(isName));
    Object.assign(column, { heading: other.heading, kind: other.kind });
    last = column;
    if (isName) continue;
    const [atLeft, atRight] = [other.left - there.left, other.right - there.right];
    shift += Math.abs(atLeft) < Math.abs(atRight) ? atLeft : atRight;
  }
}
