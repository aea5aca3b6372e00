import type { PlacedWord } from '../page/level';
import type { TextLine } from '../page/text-lines';
import { type ColumnKind, kindOf } from './headings';

export interface Column {
  left: number;
  right: number;
  heading: string;
  kind: ColumnKind | '';
}

/** Of the letters' height: narrower gaps are those between words. */
const NARROWEST_GAP = 0.18;
/** So many rows may reach into a gap: a stain, or a word that was placed badly. */
const STRAY_ROWS = 0.06;

/** The columns of the rows, told by the white between them, with the headings over them. */
export function findColumns(rows: TextLine[], headings: TextLine[]): Column[] {
  const words = rows.flatMap(row => row.words);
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
  const named = headings.flatMap(line => line.words).sort((a, b) => a.left - b.left);
  // The lines' numbers stand first, but on a page that leans their heading may stand over the names.
  const [leftmost] = named;
  const serial = leftmost && kindOf(leftmost.text) === 'serial' ? leftmost : undefined;
  return columns.flatMap(column => {
    const over = named.filter(word => word !== serial && columnAt(columns, word) === column);
    const isFirst = column === columns[0] && over.length === 0;
    return splitByHeadings(column, serial && isFirst ? [serial] : over, rows, height);
  });
}

/**
 * Where a long name reaches as far as a long figure begins, there is no white between their columns; the headings
 * still stand apart, and the last word of a row under the right one is its own.
 */
function splitByHeadings(column: Column, over: PlacedWord[], rows: TextLine[], height: number): Column[] {
  const words = over.toSorted((a, b) => a.left - b.left);
  const place = words.findLastIndex(
    (word, index) => index > 0 && word.left - (words[index - 1]?.right ?? 0) > height,
  );
  const [first, next] = place < 0 ? [words, []] : [words.slice(0, place), words.slice(place)];
  const own = { ...column, ...headed(first) };
  const [from] = next;
  if (!from || !own.kind || !headed(next).kind) return [{ ...column, ...headed(words) }];
  const inside = rows.map(row =>
    row.words.filter(({ left, right }) => right > column.left && left < column.right),
  );
  const last = inside.flatMap(row => row.filter(word => word === row.at(-1) && word.right > from.left));
  const others = inside.flatMap(row => row.filter(word => !last.includes(word)));
  if (last.length === 0 || others.length === 0) return [{ ...column, ...headed(words) }];
  const left = { ...own, right: Math.max(...others.map(word => word.right)) };
  return [
    ...splitByHeadings(left, first, rows, height),
    { left: Math.min(...last.map(word => word.left)), right: column.right, ...headed(next) },
  ];
}

/** In the order in which they are read: two lines of a heading stand above each other. */
function headed(words: PlacedWord[]): Pick<Column, 'heading' | 'kind'> {
  const heading = words
    .toSorted((a, b) => (Math.abs(a.y - b.y) > a.height / 2 ? a.y - b.y : a.left - b.left))
    .map(({ text }) => text)
    .join(' ');
  return { heading, kind: kindOf(heading) };
}

/** The column that a word lies in, or else nearest to. */
export function columnAt(
  columns: Column[],
  { left, right }: Pick<PlacedWord, 'left' | 'right'>,
): Column | undefined {
  const distance = (column: Column) => {
    const overlap = Math.min(right, column.right) - Math.max(left, column.left);
    return overlap > 0 ? -overlap : Math.max(column.left - right, left - column.right);
  };
  return columns.toSorted((a, b) => distance(a) - distance(b))[0];
}

/** Gives columns without headings those of the same table on another photo, which may be nearer or further away. */
export function nameAlike(columns: Column[], named: Column[]): void {
  const [start, end] = [columns[0]?.left ?? 0, columns.at(-1)?.right ?? 0];
  const [from, to] = [named[0]?.left ?? 0, named.at(-1)?.right ?? 0];
  const placeThere = (x: number) => from + ((x - start) / (end - start)) * (to - from);
  const taken = new Set<Column>();
  for (const column of columns) {
    const other = columnAt(named, { left: placeThere(column.left), right: placeThere(column.right) });
    // The words of long names look like columns of their own.
    if (!other || taken.has(other)) continue;
    taken.add(other);
    Object.assign(column, { heading: other.heading, kind: other.kind });
  }
}
