import { median } from '../median';
import type { PlacedWord } from '../page/level';
import { lineText } from '../page/text-lines';
import type { Column } from './columns';
import type { ColumnKind } from './headings';
import { readCode } from './hsn-codes';
import { readMonthOrDay } from './printed-dates';
import { takeRemarks } from './remarks';
import type { ItemTable, TableRow } from './table';

/** What a line says apart from its figures. */
export interface RowTexts {
  description: string;
  product_code: string;
  hsn: string;
  printed_pack: string;
  unit: string;
  batch: string;
  mfg_date: string;
  expiry_date: string;
  /** From a remark such as "GST 18%"; null without one. */
  gstRate: number | null;
  /** What is printed but can't be told for sure, and so is left empty. */
  unclear: string[];
}

const CLEAR_BATCH = 0.6;

export function describeRow(row: TableRow, { columns, rows }: ItemTable, codes: Set<string>): RowTexts {
  const wordsOf = (kind: ColumnKind) =>
    columns.filter(column => column.kind === kind).flatMap(column => row.cells.get(column) ?? []);
  const cell = (kind: ColumnKind) =>
    wordsOf(kind)
      .map(({ text }) => text)
      .join('');
  const names = nameColumns(columns, rows);
  const nameStart = median(
    rows.flatMap(({ cells }) => names.flatMap(name => cells.get(name) ?? []).find(isName)?.left ?? []),
  );
  const nameWords = (words: PlacedWord[]) => words.filter(word => names.includes(nearest(columns, word)));
  const own = withoutSerial(
    names.flatMap(column => row.cells.get(column) ?? []),
    nameStart,
  );
  const others = row.more.map(line => ({ line, text: lineText({ words: nameWords(line.words) }) }));
  const above = others.filter(({ line }) => line.y < row.line.y).map(({ text }) => text);
  const below = others.filter(({ line }) => line.y > row.line.y).map(({ text }) => text);
  const { rest, remarks } = takeRemarks([...above, lineText({ words: own }), ...below].join(' '));
  const gstRate = Number(/^\d{1,2}(\.\d+)?(?=%|$)/.exec(remarks.gst ?? '')?.[0] ?? Number.NaN);
  const isClear = (value: string) =>
    [...row.line.words, ...row.more.flatMap(({ words }) => words)].every(
      ({ text, certainty }) => certainty >= CLEAR_BATCH || text.length < 4 || !text.includes(value.slice(-4)),
    );

  const ownHsn = readCode(wordsOf('hsn'), codes);
  const hsn = ownHsn === '' ? (/^(\d\d){2,4}$/.exec(remarks.hsn ?? '')?.[0] ?? '') : ownHsn;
  const batch = cell('batch').replace(/^\W+|\W+$/g, '') || (remarks.batch ?? '');
  const dates = { made: cell('made') || remarks.made, expiry: cell('expiry') || remarks.expiry };
  const [made, expiry] = [readMonthOrDay(dates.made ?? ''), readMonthOrDay(dates.expiry ?? '')];
  const unclear = [
    ...(hsn === null ? ['HSN code'] : []),
    ...(batch && !isClear(batch) ? ['batch'] : []),
    ...(dates.made && !made ? ['manufacturing date'] : []),
    ...(dates.expiry && !expiry ? ['expiry date'] : []),
  ];
  return {
    description: cleanName(rest),
    product_code: cell('code'),
    hsn: hsn ?? '',
    printed_pack: mendUnits(cell('pack')),
    unit: cell('unit').replace(/[^A-Za-z]/g, ''),
    batch: unclear.includes('batch') ? '' : batch,
    mfg_date: made,
    expiry_date: expiry,
    gstRate: Number.isNaN(gstRate) ? null : gstRate,
    unclear,
  };
}

/** A name's words may stand apart so that they look like columns; those have no heading. */
function nameColumns(columns: Column[], rows: TableRow[]): Column[] {
  const start = columns.findIndex(({ kind }) => kind === 'name');
  if (start < 0) {
    const count = (column: Column) => rows.filter(({ cells }) => cells.get(column)?.some(isName)).length;
    return columns.toSorted((a, b) => count(b) - count(a)).slice(0, 1);
  }
  const next = columns.findIndex(({ kind }, index) => index > start && kind !== '');
  return columns.slice(start, next < 0 ? start + 1 : next);
}

function nearest(columns: Column[], { left }: PlacedWord): Column {
  const found = columns.findLast(column => column.left <= left + 5) ?? columns[0];
  if (!found) throw new Error('There are no columns.');
  return found;
}

function isName({ text }: PlacedWord): boolean {
  return /[A-Za-z]{3}/.test(text);
}

/** The line's number, or a ruled line read as one, stands left of where names begin, or sticks to the name. */
function withoutSerial(words: PlacedWord[], nameStart: number): PlacedWord[] {
  const start = words.findIndex(({ left, height }) => Math.abs(left - nameStart) < 0.6 * height);
  const [first, ...rest] = start > 0 ? words.slice(start) : words;
  if (!first) return words;
  const sticks = first.left < nameStart - 0.5 * first.height;
  return [
    sticks ? { ...first, text: first.text.replace(/^[\dIl|]{1,4}(?=[A-Za-z]{2})/, '') } : first,
    ...rest,
  ];
}

/** "5 Ltr", "500 ml" and "17.8% SL" with their L read as 1. */
const MISREAD_L = /(?<=\d ?)1(?=trs?\b)|(?<=\d ?m)1\b|(?<=% ?s)1\b/gi;

function mendUnits(text: string): string {
  return text.replace(MISREAD_L, (_, at: number) => (/[A-Z]/.test(text.slice(at - 1, at + 2)) ? 'L' : 'l'));
}

function cleanName(text: string): string {
  return (
    mendUnits(text)
      .replace(/^\W+/, '')
      .replace(/\b(\d+)[oO]+\b/g, digits => digits.replace(/o/gi, '0'))
      // Blanks that the recogniser left out.
      .replace(/([a-z])([A-Z])/g, '$1 $2')
      .replace(/\s+/g, ' ')
      .trim()
  );
}
