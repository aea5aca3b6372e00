import type { PlacedWord } from '../page/level';
import { asLetters, lineText, type TextLine } from '../page/text-lines';
import { type Column, columnAt, findColumns, nameAlike } from './columns';
import { type Figure, readFigure } from './figures';
import { findHeadings, isTaxTable } from './headings';

/** One line of the bill: what each column has in it, and the lines of text that belong to it. */
export interface TableRow {
  line: TextLine;
  cells: Map<Column, PlacedWord[]>;
  figures: Map<Column, Figure>;
  /** Above and below the line itself, such as the rest of a long name. */
  more: TextLine[];
}

export interface ItemTable {
  columns: Column[];
  rows: TableRow[];
  /** What stands over the table, and what stands under it. */
  above: TextLine[];
  below: TextLine[];
}

const HSN = /^\D?\d{4}(\d\d){0,2}\D?$/;
const MONEY = /\d[.,]\d\d$/;
/** How the lines under the table begin. */
const SUM =
  /^\W*(sub ?-?total|total|grand|net\b|gross|taxable|output|[csi] ?\.?gst|gst\b|round|freight|transport|carriage|loading|hamali|packing|insurance|add\b|less\b|amount chargeable|amount in|rupees|e ?& ?o|tcs|tds|carried|c\/f|bank|discount)/i;

/** A photo that begins in the middle of a table has the columns that the one before named. */
export function findItemTable(lines: TextLine[], named: Column[] = []): ItemTable | null {
  const headings = findHeadings(lines);
  const own = headings.find(({ first, last }) => !isTaxTable(lines.slice(first, last + 1)));
  // Without a heading the lines go on from another photo, and stand before the table of taxes.
  const start = own ? own.last + 1 : lines.slice(0, headings[0]?.first).findIndex(isItem);
  if (start < 0) return null;
  const nextTable = headings.find(({ first }) => first >= start)?.first ?? lines.length;
  const body = lines.slice(start, nextTable);
  const firstItem = body.findIndex(isItem);
  if (firstItem < 0) return null;
  const afterItems = body.findIndex((line, index) => index > firstItem && isSum(line));
  const inside = afterItems < 0 ? body : body.slice(0, afterItems);
  const items = inside.filter(isItem);
  const lastItem = inside.findLastIndex(isItem);

  const columns = findColumns(items, own ? lines.slice(own.first, own.last + 1) : []);
  if (!own) nameAlike(columns, named);
  const rows = items.map(line => rowOf(line, columns));
  const end = giveRestToRows(rows, inside, lastItem);
  return {
    columns,
    rows,
    above: lines.slice(0, own?.first ?? start),
    below: [...body.slice(end), ...lines.slice(nextTable)],
  };
}

function isItem(line: TextLine): boolean {
  if (isSum(line)) return false;
  const money = line.words.filter(({ text }) => MONEY.test(text)).length;
  const figures = line.words.filter(word => readFigure(word)).length;
  return money >= 2 || (money === 1 && figures >= 2);
}

function isSum(line: TextLine): boolean {
  return (
    SUM.test(asLetters(lineText(line))) && !line.words.some(({ text }) => HSN.test(text) && text.length >= 6)
  );
}

function rowOf(line: TextLine, columns: Column[]): TableRow {
  const cells = new Map<Column, PlacedWord[]>();
  for (const word of line.words) {
    const column = columnAt(columns, word);
    if (column) cells.set(column, [...(cells.get(column) ?? []), word]);
  }
  const figures = new Map<Column, Figure>();
  for (const [column, words] of cells) {
    const figure = figureIn(words);
    if (figure) figures.set(column, figure);
  }
  return { line, cells, figures, more: [] };
}

/** A figure may have fallen apart: "1,335.90" into "1," and "335.90". */
function figureIn(words: PlacedWord[]): Figure | null {
  const [first, second] = words;
  if (first && second && /^[\d,.]+$/.test(first.text) && /^[\d,.]*\d[.,]\d\d$/.test(second.text)) {
    const joined = readFigure({
      ...second,
      text: first.text + second.text,
      others: [...first.others, ...second.others],
      certainty: Math.min(first.certainty, second.certainty),
      left: first.left,
    });
    if (joined) return joined;
  }
  for (const [index, word] of words.entries()) {
    const figure = readFigure(word);
    if (!figure) continue;
    const next = words[index + 1]?.text ?? '';
    return figure.unit || !/^(%|[A-Za-z]{1,6}\.?)$/.test(next) ? figure : { ...figure, unit: next };
  }
  return null;
}

/**
 * Long names and batches run over several lines of text. Where something stands between heading and first figures,
 * the figures hang in the middle of their names, else beside the first line. Answers where the table ends.
 */
function giveRestToRows(rows: TableRow[], inside: TextLine[], lastItem: number): number {
  const [first] = rows;
  const hangsInMiddle = inside.some(line => line.y < (first?.line.y ?? 0));
  const spacing =
    rows.length > 1 ? ((rows.at(-1)?.line.y ?? 0) - (first?.line.y ?? 0)) / (rows.length - 1) : Infinity;
  let end = lastItem + 1;
  for (const [index, line] of inside.entries()) {
    if (rows.some(row => row.line === line)) continue;
    const near = hangsInMiddle
      ? rows.toSorted((a, b) => Math.abs(a.line.y - line.y) - Math.abs(b.line.y - line.y))[0]
      : rows.findLast(row => row.line.y < line.y);
    const before = near?.more.at(-1) ?? near?.line;
    if (!near || !before) continue;
    const isClose = Math.abs(line.y - before.y) < 2 * line.height && Math.abs(line.y - near.line.y) < spacing;
    if (index > lastItem && !isClose) break;
    near.more.push(line);
    end = Math.max(end, index + 1);
  }
  return end;
}
