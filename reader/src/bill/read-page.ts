import { median } from '../median';
import { flatten } from '../page/flatten';
import { placeWords } from '../page/level';
import { type PlacedMark, placeMarks } from '../page/place-marks';
import { asLetters, lineText, type TextLine, textLines } from '../page/text-lines';
import { findWords } from '../page/words';
import type { TextPiece } from '../text/read-text';
import { certaintyOf, isPenMark } from '../text/upright';
import { withLoosePieces, withPieces } from './cases-and-pieces';
import type { Column } from './column';
import { describeRow, type RowTexts } from './describe-row';
import { type ReadRate, rateInRow } from './gst-rates';
import { clearCodes } from './hsn-codes';
import { joinFreeLines } from './join-free-lines';
import { withLostUnits } from './lost-units';
import { withMeasuredUnits } from './measured-units';
import { unitOf } from './quantity-unit';
import { withRatesOfPacks } from './rates-of-packs';
import { findRoles, otherColumns, type PrintedTable, type Roles } from './roles';
import { withoutStrokes } from './ruled-strokes';
import { segments } from './segments';
import { type SolvedRow, solveRow } from './solve-row';
import { type PrintedSum, printedSums, sumsAlone } from './sums';
import { findItemTable, type ItemTable } from './table';
import { rateBetween, type TaxSides, withTaxFactor } from './tax-sides';
import { countsOthers, unitInHeading } from './units';
import { withPaiseBeside } from './whole-rupees';

/** One line of the bill as one photo shows it. */
export interface ReadItem extends SolvedRow {
  roles: Roles;
  texts: RowTexts;
  /** What its quantity is counted in; empty where the paper doesn't say it. */
  unit: string;
  gst: ReadRate;
}

/** What one photo shows, before anything is made of its figures. */
export interface PrintedPage {
  /** Of the bill's lines; null where the photo shows none. */
  table: PrintedTable | null;
  sums: PrintedSum[];
  columns: Column[];
  lines: TextLine[];
  /** What stands over the bill's lines, and what under them: the totals may have a photo of their own. */
  above: TextLine[];
  below: TextLine[];
  isReadable: boolean;
  /** It says that another page follows: its sums aren't those of the bill. */
  goesOn: boolean;
}

export interface ReadPage extends PrintedPage {
  items: ReadItem[];
}

/** With less text, or less certain text, there is nothing to go by. */
const FEWEST_PIECES = 8;
const READABLE_FROM = 0.75;

export function readPage(photo: TextPiece[], before?: PrintedPage): PrintedPage {
  const pieces = photo.filter(piece => !isPenMark(piece));
  const words = findWords(pieces);
  const placed = flatten(placeWords(words));
  const lines = withPaiseBeside(withoutStrokes(textLines(placed)));
  const isReadable = pieces.length >= FEWEST_PIECES && certaintyOf(pieces) >= READABLE_FROM;
  const goesOn = lines.some(saysItGoesOn);
  const found = isReadable ? findItemTable(lines, before?.columns) : null;
  const table = found && { ...found, rows: withLoosePieces(found.rows, found.columns) };
  const roles = table && findRoles(table.columns, table.rows);
  if (!table || !roles) {
    const sums = isReadable && !table && !goesOn ? sumsAlone(lines) : [];
    const [above, below] = sums.length ? [[], lines] : [lines, []];
    return { table: null, sums, columns: [], lines, above, below, isReadable, goesOn };
  }
  const marks = placeMarks(photo.filter(isPenMark), words, placed);
  return {
    table: {
      ...table,
      roles,
      rows: withPieces(withRatesOfPacks(table.rows, roles, table.columns), roles),
      freeAt: [...table.freeAt, ...marksOnFreeGoods(marks, table)],
    },
    sums: goesOn ? [] : printedSums(table, roles),
    columns: table.columns,
    lines,
    above: table.above,
    below: table.below,
    isReadable,
    goesOn,
  };
}

/** Whoever unpacks the goods ticks them off, over a lone digit at times. */
function marksOnFreeGoods(marks: PlacedMark[], { columns }: ItemTable): number[] {
  const column = columns.find(({ kind }) => kind === 'free');
  const isOver = ({ x }: PlacedMark) => column && x >= column.left && x <= column.right;
  return marks.filter(isOver).map(({ y }) => y);
}

/** "Continued on page 2"; the page after it says "continued from". */
const GOES_ON = /^\W*cont(inued?|d|'d)?\b(?!.*\bfrom\b)(\W*|.*\b(page|next|over|overleaf|sheet)\b.*)$/i;

function saysItGoesOn(line: TextLine): boolean {
  return segments(line).some(words => GOES_ON.test(asLetters(lineText({ words }))));
}

/** How sure a GST rate is that stands beside the line's figures. */
export const REMARKED = 0.5;

/** The lines of a photo, once it's settled for the whole bill on which side of GST its figures stand. */
export function readItems(
  { table, lines }: PrintedPage,
  sides: TaxSides,
  isGivenBelow: (texts: RowTexts) => boolean,
): ReadItem[] {
  if (!table) return [];
  const { roles } = table;
  const codes = clearCodes(lines);
  const others = otherColumns(table.columns, roles);
  const used = roles.discounts.map(({ column }) => column);
  // What counts the packs says nothing of their size, whatever it's called.
  const ofTexts = {
    columns: others.filter(column => !used.includes(column)),
    secondColumns: table.secondColumns,
  };
  const items = table.rows.map(row => {
    const printed = withTaxFactor(row, table, sides);
    const read = describeRow(printed, ofTexts, codes);
    const found = solveRow(printed, roles);
    const free = printed.free || read.free || shippedFree(found, table) || schemeFree(found, table, roles);
    const solved = { ...found, row: { ...printed, free } };
    const texts =
      (!free && isGivenBelow(read)) || hidesFreeGoods(solved, table) || mayBeFree(solved, table, roles)
        ? { ...read, unclear: [...read.unclear, 'free goods'] }
        : read;
    const between = rateBetween(printed, sides);
    const inRow =
      between === null ? rateInRow(printed, others, solved.figures.amount) : { rate: between, certainty: 1 };
    const told = { rate: texts.gstRate, certainty: REMARKED };
    const unit = unitOf(solved, roles, table.columns);
    return { ...solved, roles, texts, unit, gst: inRow.rate === null ? told : inRow };
  });
  const counted = withMeasuredUnits(withLostUnits(items), table.columns).map(withFreeApart);
  return markHiddenFree(joinFreeLines(counted), table.freeAt);
}

/** "3 Nos Free" beside 12 cases aren't three cases more: how many came, the user has to say. */
function withFreeApart(item: ReadItem): ReadItem {
  const { row, texts, unit } = item;
  const isApart = texts.free > 0 && texts.free === row.free && unit.split('/').some(countsOthers);
  if (!isApart) return item;
  return { ...item, row: { ...row, free: 0 }, texts: { ...texts, scheme: `${texts.free} free` } };
}

/** What is said of free goods belongs to the row above, also where its words or its number were lost. */
function markHiddenFree(items: ReadItem[], freeAt: number[]): ReadItem[] {
  const words = items.map(({ row }) => [...row.figures.values()].map(({ word }) => word));
  const places = words.map(figures => median(figures.map(({ y }) => y)));
  const height = median(words.flat().map(word => word.height));
  const told = new Set(freeAt.map(y => items[places.findLastIndex(place => place <= y + height / 2)]));
  return items.map(item => {
    const { row, figures, texts } = item;
    const isKnown =
      row.free > 0 || figures.rate === 0 || texts.scheme || texts.unclear.includes('free goods');
    return isKnown || !told.has(item)
      ? item
      : { ...item, texts: { ...texts, unclear: [...texts.unclear, 'free goods'] } };
  });
}

/** Where a column tells how many came, and another one how many are billed. */
function shippedFree({ row, figures, state }: SolvedRow, { columns }: ItemTable): number {
  const column = columns.find(({ kind }) => kind === 'shipped');
  const shipped = (column && row.figures.get(column)?.value) ?? 0;
  return state === 'open' || !shipped ? 0 : Math.max(0, shipped - figures.quantity);
}

/** A scheme is a discount or goods that come free: a number that isn't taken off is the latter. */
function schemeFree({ row }: SolvedRow, { columns }: ItemTable, { discounts }: Roles): number {
  const isFree = (column: Column) =>
    column.kind === 'discount' &&
    /\bsch(?!.*(%|rs|amt|amount))/i.test(column.heading) &&
    !discounts.some(discount => discount.column === column);
  const scheme = columns.find(isFree);
  const figure = scheme && row.figures.get(scheme);
  return figure?.decimals === 0 && !figure.unit ? figure.value : 0;
}

/** Behind the quantity, a smaller number that's used for nothing could count the free goods; a total has them in it. */
function mayBeFree({ row, figures }: SolvedRow, { columns }: ItemTable, { quantity, rate }: Roles): boolean {
  const column = columns.slice(columns.indexOf(quantity) + 1).find(({ kind }) => kind !== 'unit');
  const mayCount = column && column !== rate && ['', 'quantity'].includes(column.kind);
  const isUnused = mayCount && column.heading !== '' && !unitInHeading(column.heading);
  const figure = isUnused && !row.free ? row.figures.get(column) : undefined;
  const isCount = figure?.decimals === 0 && !figure.unit && figure.value > 0;
  const isTotal = isUnused && /\btot/i.test(column.heading);
  return isCount && (isTotal ? figure.value !== figures.quantity : figure.value < figures.quantity);
}

/** No sum tells of free goods, and a lone digit is read as a letter at times, or as the first one of the rate beside it. */
function hidesFreeGoods(
  { row: { cells, free, lostNumber }, state }: SolvedRow,
  { columns }: ItemTable,
): boolean {
  const textIn = (column: Column) => (cells.get(column) ?? []).map(({ text }) => text).join('');
  const own = columns.find(({ kind }) => kind === 'free');
  const isPlus = columns.some(
    column =>
      column.kind === 'quantity' && (/free/i.test(column.heading) ? /[+(/]/ : /\+/).test(textIn(column)),
  );
  if (free || !(own || isPlus)) return false;
  const text = own ? textIn(own) : '';
  // Left of the names it's read as a part of these.
  const isBesideName = columns.some(({ kind }, index) => kind === 'name' && columns[index - 1] === own);
  return (
    isPlus ||
    (text ? /[1-9]|^[A-Za-z]{1,2}$/.test(text) : state !== 'printed' || (isBesideName && lostNumber))
  );
}
