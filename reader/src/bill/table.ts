import { median } from '../median';
import { asLetters, lineText, type TextLine } from '../page/text-lines';
import { type Column, columnAt } from './column';
import { cutAtBorders } from './column-borders';
import { findColumns, nameAlike, withWholeQuantities } from './columns';
import { MONEY, readFigure } from './figures';
import { isFreeLine, tellsOfFreeGoods } from './free-goods';
import { endOfGroups, isGroupHeading } from './goods-groups';
import { findHeadings, isTaxTable } from './headings';
import { findLineDiscounts, withDiscounts } from './line-discounts';
import { namesOverFigures } from './names-over-figures';
import { findSecondLines } from './second-lines';
import { segments } from './segments';
import { findRows, type TableRow } from './table-rows';
import { isTaxRow } from './tax-rows';
import { withPaise } from './whole-rupees';

export interface ItemTable {
  columns: Column[];
  /** Of a second line of text under each row. */
  secondColumns: Column[];
  rows: TableRow[];
  /** What stands over the table, and what stands under it. */
  above: TextLine[];
  below: TextLine[];
  /** The heights at which something is said of free goods. */
  freeAt: number[];
}

const HSN = /^\D?\d{4}(\d\d){0,2}\D?$/;
/** How the lines under the table begin. */
const SUM =
  /^\W*(sub ?-?total|total|grand|net\b|gross|taxable|output|incl|[csi] ?\.?gst|gst\b|round|freight|transport|carriage|loading|hamali|packing|insurance|add\b|less\b|amount chargeable|amount in|rupees|e ?& ?o|tcs|tds|carried|c\/f|brought|b\/f|bank|discount)/i;
/** Of some of the lines; their taxes and charges may stand beside it. */
const TOTAL = /total/i;
/** Where quantities stand first, or "Group Total"; there are goods called so, too. */
const SUMMED_UNITS = /^[\W\d]*([a-z]+ )?total[\W\d]*$/i;
/** The same right of an amount in words, or of the bank's details. */
const SUM_BESIDE =
  /^\W*(sub ?-?total|total|grand|net ?(am|total|pay)|taxable|goods ?value|(add ?:? ?|incl\w*\W*)?[csi] ?\.?gst|round)/i;

/** Quantity, rate and amount. */
const FEWEST_CELLS = 3;

/** A photo that begins in the middle of a table has the columns that the one before named. */
export function findItemTable(lines: TextLine[], named: Column[] = []): ItemTable | null {
  const headings = findHeadings(lines);
  const own = headings.find(({ first, last }) => !isTaxTable(lines.slice(first, last + 1)));
  // Without a heading the lines go on from another photo, and stand before the table of taxes.
  const start = own ? own.last + 1 : lines.slice(0, headings[0]?.first).findIndex(isItem);
  if (start < 0) return null;
  const nextTable = headings.find(({ first }) => first >= start)?.first ?? lines.length;
  const headed = own ? lines.slice(own.first, own.last + 1) : [];
  const second = findSecondLines(lines.slice(start, nextTable), headed);
  const { titles } = second;
  const priced = withAmountsInPaise(second.goods, titles);
  const discounts = findLineDiscounts(priced, isItem);
  const body = priced.filter(line => !discounts.has(line));
  if (!body.some(isItem)) return null;
  const { printed, inside, subtotals } = partLines(body);
  const found = withAmounts(inside);
  const wholeNames = namesOverFigures(found, inside);
  // "Item / Qty x Rate" says of no figure what it is, and a slip has quantity and rate in any order.
  const cells = titles.reduce((sum, line) => sum + segments(line).length, named.length);
  if (wholeNames.size && cells < FEWEST_CELLS) return null;
  const isName = ({ words }: TextLine) => words.some(word => wholeNames.has(word));
  const columns = withWholeQuantities(
    findColumns(
      found,
      inside.filter(line => !isName(line)),
      titles,
    ),
    found,
    median(found.map(({ height }) => height)),
  );
  if (!own) nameAlike(columns, named);
  nameQuantities(columns, inside, found.length);
  const items = found.filter(line => hasAmount(line, columns) || isFreeLine(line));
  const cut = new Map(inside.map(line => [line, isName(line) ? line : cutAtBorders(line, columns)]));
  const under = linesUnder(printed, second.lines);
  const rows = findRows(
    items.flatMap(line => cut.get(line) ?? []),
    [...cut.values()],
    columns,
    { second: { ...second, lines: under }, wholeNames },
  );
  const discountsOf = (item: TextLine | undefined) =>
    [...discounts.values()].filter(({ from }) => from === item);
  const left = [...body.slice(printed.length), ...second.lines.filter(line => !under.includes(line))];
  return {
    columns,
    secondColumns: second.columns,
    rows: rows.map((row, index) => withDiscounts(row, discountsOf(items[index]), columns)),
    above: lines.slice(0, own?.first ?? start),
    below: [
      ...subtotals.filter(line => !TOTAL.test(lineText(line))),
      ...left.sort((a, b) => a.y - b.y),
      ...lines.slice(nextTable),
    ],
    freeAt: inside.filter(line => tellsOfFreeGoods(lineText(line))).map(({ y }) => y),
  };
}

/** The table as it's printed, and of this what is said of goods, and the sums between them. */
function partLines(body: TextLine[]): Record<'printed' | 'inside' | 'subtotals', TextLine[]> {
  const printed = body.slice(0, tableEnd(body, endOfGroups(body, isItem, isSum)));
  const goods = printed.filter(isItem);
  // Over the first line of a further page stands what the page before came to.
  const subtotals = printed.filter(line => isSum(line) && countAmounts(line) > 0);
  const inside = printed.filter(
    (line, index) => !subtotals.includes(line) && !isGroupHeading(line, printed[index - 1], goods),
  );
  return { printed, inside, subtotals };
}

/** Sums have their paise also where the lines have none. */
function withAmountsInPaise(body: TextLine[], titles: TextLine[]): TextLine[] {
  const sums = body.findIndex(isSum);
  const end = sums < 0 ? body.length : sums;
  return [...withPaise(body.slice(0, end), titles), ...body.slice(end)];
}

/** Of the letters' height: what stands nearer under a line goes on with it, and what is further away never does. */
const NEXT_LINE = 1.25;
const FARTHEST_LINE = 1.7;
const MOSTLY = 0.8;

/** With what stands close under the last row's amounts: the rest of its name, its unit or its batch. */
function tableEnd(body: TextLine[], most: number): number {
  let end = body.slice(0, most).findLastIndex(isItem) + 1;
  const gaps = body.slice(1, end).flatMap((line, index) => {
    const above = body[index];
    return above && !isItem(line) ? (line.y - above.y) / line.height : [];
  });
  // As near as the second lines of the names above.
  const near = Math.min(FARTHEST_LINE, Math.max(NEXT_LINE, 1.1 * median(gaps)));
  const isClose = (line: TextLine | undefined, above: TextLine | undefined) =>
    line && above && line.y - above.y < near * line.height;
  while (end < most && isClose(body[end], body[end - 1])) end++;
  return end;
}

/** What looks like a second line of text further below is none. */
function linesUnder(table: TextLine[], second: TextLine[]): TextLine[] {
  let last = table.at(-1);
  return second.filter(line => {
    const isPart = last !== undefined && line.y - last.y < FARTHEST_LINE * line.height;
    if (isPart && line.y > (last?.y ?? 0)) last = line;
    return isPart;
  });
}

function isItem(line: TextLine): boolean {
  if (isSum(line) || isTaxRow(line)) return false;
  if (isFreeLine(line)) return true;
  const amounts = countAmounts(line);
  return amounts >= 2 || (amounts === 1 && countFigures(line) >= 2);
}

/** Each row's line with its amounts: in centred cells the quantity may stand half a line above them. */
function withAmounts(inside: TextLine[]): TextLine[] {
  const items = inside.filter(isItem);
  const says = (line: TextLine) => 10 * countAmounts(line) + countFigures(line);
  // Of two that say as much, the line's own amount stands furthest to the right.
  const rightOf = ({ words }: TextLine) => words.at(-1)?.right ?? 0;
  const isLess = (line: TextLine, other: TextLine) =>
    says(line) < says(other) || (says(line) === says(other) && rightOf(line) < rightOf(other));
  const isBeside = (line: TextLine, other: TextLine) =>
    Math.abs(line.y - other.y) < 0.9 * line.height && isLess(line, other);
  return items.filter(line => !items.some(other => isBeside(line, other)));
}

/** "24.00" above its unit looks like an amount, and makes no line of the bill. */
function hasAmount({ words }: TextLine, columns: Column[]): boolean {
  return words.some(word => MONEY.test(word.text) && columnAt(columns, word)?.kind !== 'quantity');
}

/** Where the heading of the quantities stands over another column, they are those that nearly each line has. */
function nameQuantities(columns: Column[], inside: TextLine[], lines: number): void {
  const billed = columns.findIndex(({ kind, heading }) => kind === 'quantity' && /qty\w*free/i.test(heading));
  const beside = columns[billed + 1];
  // "QTY|FREE|" is read as one word.
  if (billed >= 0 && beside?.heading === '') beside.kind = 'free';
  if (columns.some(({ kind }) => kind === 'quantity')) return;
  const countIn = (column: Column) =>
    inside.filter(({ words }) => words.some(word => columnAt(columns, word) === column && readFigure(word)))
      .length;
  const found = columns.find(
    column => ['free', 'unit'].includes(column.kind) && countIn(column) >= MOSTLY * lines,
  );
  if (found) found.kind = 'quantity';
}

function countFigures({ words }: TextLine): number {
  return words.filter(word => readFigure(word)).length;
}

function countAmounts({ words }: TextLine): number {
  return words.filter(({ text }) => MONEY.test(text)).length;
}

function isSum(line: TextLine): boolean {
  if (line.words.some(({ text }) => HSN.test(text) && text.length >= 6)) return false;
  const [, ...beside] = segments(line).map(words => asLetters(lineText({ words })));
  // Behind a sum stands its amount and nothing else.
  const last = beside.slice(-2);
  const text = asLetters(lineText(line));
  return SUM.test(text) || SUMMED_UNITS.test(text) || last.some(label => SUM_BESIDE.test(label));
}
