import { median } from '../median';
import type { PlacedWord } from '../page/level';
import { hasDigits, type TextLine } from '../page/text-lines';
import type { Discount } from './arithmetic';
import { type Column, columnAt, inReadingOrder } from './column';
import { type Figure, joinFigures, readFigure } from './figures';
import type { ColumnKind } from './headings';
import { nameCells } from './name-cells';
import { namesAbove, WHOLE_LINE } from './names-over-figures';
import type { SecondLines } from './second-lines';
import { isSerial, type NameStart, nameStart, withoutNumbers, withoutSerial } from './serial-numbers';

/** One line of the bill. */
export interface TableRow {
  /** The lines of its name, from the top. */
  name: TextLine[];
  /** What the other columns have in it, also above and below its amounts. */
  cells: Map<Column, PlacedWord[]>;
  figures: Map<Column, Figure>;
  /** How many are given with the goods that are paid for. */
  free: number;
  /** Printed under it, on lines of their own; its amount has them taken off. */
  discounts: Discount[];
  /** A number was left out of its name, which may be that of a column before it. */
  lostNumber: boolean;
  /** As `LineFigures` has it. */
  taxFactor: number;
  /** That of a tonne, a litre or a dozen, where `figures` has the rate of a pack; null elsewhere. */
  printedRate: number | null;
  /** What stands as its unit may be that of the pack. */
  unclearUnit: boolean;
}

/** In letters' heights from the row's figures: further away stands something else. */
const FARTHEST = 3;
/** These may run over several lines. */
const TEXTS: readonly (ColumnKind | '')[] = ['pack', 'batch', 'made', 'expiry', 'unit', 'code'];

/**
 * The rows by the lines with their amounts, `items`; all `lines` of the table are shared out among them, and those of
 * `second` belong to the row above. `wholeNames` has the words of names that stand over their figures.
 */
export function findRows(
  items: TextLine[],
  lines: TextLine[],
  columns: Column[],
  { second, wholeNames }: { second: Pick<SecondLines, 'lines' | 'columnOf'>; wholeNames: Set<PlacedWord> },
): TableRow[] {
  const names = wholeNames.size ? [WHOLE_LINE] : nameColumns(columns, lines);
  const ends = wholeNames.size ? wholeNames : endsOfNames(lines, columns, names);
  const columnOf = (word: PlacedWord) => (ends.has(word) ? names.at(-1) : columnAt(columns, word));
  const isOfName = (word: PlacedWord) => names.some(column => column === columnOf(word));
  const heights = items.map(({ words }) => median(words.filter(word => !isOfName(word)).map(({ y }) => y)));
  const start = startOfNames(lines, isOfName);
  const named = lines.flatMap(({ words }) => words.filter(isOfName));
  const numbers = named.filter(word => isSerial(word, start));
  const printed = named.filter(word => !numbers.includes(word));
  const found = withoutNumbers(wholeNames.size ? namesAbove(printed, heights) : nameCells(printed, heights));
  const rows = heights.map((y, index) => {
    const read = found[index] ?? [];
    const name = read.map(line => ({
      ...line,
      words: line.words.map((word, place) => (place ? word : withoutSerial(word, start, index + 1))),
    }));
    const lostNumber =
      numbers.some(word => Math.abs(word.y - y) < word.height / 2) ||
      name.some(({ words: [word] }, line) => word?.text !== read[line]?.words[0]?.text);
    return { y, name, cells: new Map<Column, PlacedWord[]>(), lostNumber };
  });
  const add = (row: (typeof rows)[number] | undefined, word: PlacedWord) => {
    const column = columnOf(word);
    if (row && column && !names.includes(column))
      row.cells.set(column, [...(row.cells.get(column) ?? []), word]);
  };
  for (const [index, item] of items.entries()) for (const word of item.words) add(rows[index], word);

  // Between two names lies the border of their rows, also for packs, batches and dates that run over two lines.
  const borders = rows.slice(1).map(({ y, name }, index) => {
    const above = rows[index];
    return ((above?.name.at(-1)?.y ?? above?.y ?? 0) + (name[0]?.y ?? y)) / 2;
  });
  for (const word of lines.filter(line => !items.includes(line)).flatMap(({ words }) => words)) {
    const row = rows[borders.filter(y => y < word.y).length];
    const column = columnOf(word);
    const isNear = row && Math.abs(word.y - row.y) <= FARTHEST * word.height;
    if (isNear && column && hasRoom(column, row.cells.get(column) ?? [], word)) add(row, word);
  }
  for (const line of second.lines) {
    const row = rows.findLast(({ y }) => y < line.y);
    for (const word of line.words) {
      const column = second.columnOf(word, line);
      if (row && column) row.cells.set(column, [...(row.cells.get(column) ?? []), word]);
    }
  }
  return rows.map(({ name, cells, lostNumber }) => {
    const ordered = new Map([...cells].map(([column, words]) => [column, inReadingOrder(words)]));
    const asPrinted = { discounts: [], taxFactor: 1, printedRate: null, unclearUnit: false };
    return { name, cells: ordered, lostNumber, ...asPrinted, ...figuresIn(ordered) };
  });
}

/** Of the letters' height: nearer words stand in one cell. */
const NEXT_WORD = 0.8;

/**
 * The longest names reach into the column of the HSN codes, where nothing else has letters, and below the figures of their
 * row into any column.
 */
function endsOfNames(lines: TextLine[], columns: Column[], names: Column[]): Set<PlacedWord> {
  const ends = new Set<PlacedWord>();
  for (const line of lines) {
    const isBelow = !hasDigits(line);
    for (const [index, word] of line.words.entries()) {
      const before = line.words[index - 1];
      const isText = columnAt(columns, word)?.kind === 'hsn' && !/^\D?\d{4,}\D?$/.test(word.text);
      if (!before || !(isBelow || isText)) continue;
      const isNamed = ends.has(before) || names.some(name => name === columnAt(columns, before));
      if (isNamed && word.left - before.right < NEXT_WORD * word.height) ends.add(word);
    }
  }
  return ends;
}

function startOfNames(lines: TextLine[], isOfName: (word: PlacedWord) => boolean): NameStart {
  const first = lines.flatMap(({ words }) => words.find(word => isOfName(word) && isName(word)) ?? []);
  return nameStart(
    first.map(({ left }) => left),
    median(first.map(({ height }) => height)),
  );
}

/** One figure is enough for a cell, but for free goods under paid ones: "120 +" and "12", or "120" and "+12". */
function hasRoom({ kind }: Column, cell: PlacedWord[], word: PlacedWord): boolean {
  if (TEXTS.includes(kind) || !readFigure(word)) return true;
  return !cell.some(other => readFigure(other)) || /\+ | \+/.test(`${cell.at(-1)?.text} ${word.text}`);
}

/** A name's words may stand apart so that they look like columns; those have no heading. */
function nameColumns(columns: Column[], lines: TextLine[]): Column[] {
  const named = new Map<Column | undefined, number>();
  for (const word of lines.flatMap(({ words }) => words.filter(isName))) {
    const column = columnAt(columns, word);
    named.set(column, (named.get(column) ?? 0) + 1);
  }
  const countOf = (column: Column | undefined) => named.get(column) ?? 0;
  const [most] = columns.toSorted((a, b) => countOf(b) - countOf(a));
  let start = columns.findIndex(({ kind }) => kind === 'name');
  // The heading may say something unusual, or stand over the ends of a few long names alone.
  if (most && 2 * countOf(columns[start]) < countOf(most)) start = columns.indexOf(most);
  // An unknown heading is that of the names where none stands over their beginning: "NPK" and "20:20:0:13" under "Grade".
  const isHeaded = (index: number) => columns.slice(start, index).some(({ heading }) => heading !== '');
  const next = columns.findIndex(
    ({ kind, heading }, index) =>
      index > start &&
      kind !== 'name' &&
      (kind !== '' || (heading !== '' && !countOf(columns[index]) && isHeaded(index))),
  );
  const end = next < 0 ? start + 1 : next;
  // Centred names begin left of their heading, and each word of a lone one looks like a column.
  const mayBegin = ({ heading, kind }: Column) => heading === '' || kind === 'name';
  for (let index = start - 1; index >= 0 && columns.slice(index, start).every(mayBegin); index--)
    if (countOf(columns[index])) start = index;
  return columns.slice(start, end);
}

function isName({ text }: PlacedWord): boolean {
  return /[A-Za-z]{3}/.test(text);
}

/** "20+2": twenty to be paid for, and two free. */
const WITH_FREE = /^(\d+(?:\.\d+)?)\+(\d+(?:\.\d+)?)/;
/** Under "Qty (Free)" also "20 (2)" and "20/2", and elsewhere "20 (2 Free)". */
const UNDER_FREE = /^(\d+(?:\.\d+)?) ?[+(/ ] ?(\d+(?:\.\d+)?)/;
/** "40+10+5": forty percent, ten of what is left, and five of the rest. */
const PERCENTS = /^\d+(\.\d+)?(\+\d+(\.\d+)?)+%?$/;
/** "2x40": two cases of forty. */
const IN_CASES = /^(\d+) ?[x*×] ?(\d+)$/i;

function figuresIn(cells: Map<Column, PlacedWord[]>): Pick<TableRow, 'figures' | 'free'> {
  const figures = new Map<Column, Figure>();
  let free = 0;
  for (const [column, words] of cells) {
    const [first] = words;
    const text = words.map(word => word.text).join('');
    const bothIn = () =>
      /free/i.test(column.heading + text)
        ? UNDER_FREE.exec(words.map(word => word.text).join(' '))
        : WITH_FREE.exec(text);
    const [, paid = '', given] = (mayCount(column) && bothIn()) || [];
    const worked = paid || workedOut(column, text);
    const figure = first && worked ? readFigure({ ...first, text: worked, characters: [] }) : figureIn(words);
    if (figure) figures.set(column, figure);
    if (given) free = Number(given);
    else if (figure && column.kind === 'free') free = figure.value;
  }
  return { figures, free };
}

/** Under an unknown heading, such as "Offer", "10+1" is a scheme. */
function mayCount({ kind, heading }: Column): boolean {
  return kind === 'quantity' || heading === '';
}

/** The one figure that a cell with two of them stands for; empty for all others. */
function workedOut({ kind }: Column, text: string): string {
  const numbers = (form: RegExp) => form.exec(text)?.slice(1).map(Number);
  const [cases = 0, pieces = 0] = (kind === 'quantity' && numbers(IN_CASES)) || [];
  if (cases) return `${cases * pieces}`;
  if (kind !== 'discount' || !PERCENTS.test(text)) return '';
  const left = text.split('+').reduce((rest, percent) => rest * (1 - Number.parseFloat(percent) / 100), 100);
  return `${Number((100 - left).toFixed(4))}`;
}

function figureIn(words: PlacedWord[]): Figure | null {
  const joined = joinFigures(words);
  for (const [index, word] of joined.entries()) {
    const figure = readFigure(word);
    if (!figure) continue;
    const next = joined[index + 1]?.text ?? '';
    return figure.unit || !/^(%|[A-Za-z]{1,6}\.?)$/.test(next) ? figure : { ...figure, unit: next };
  }
  return null;
}
