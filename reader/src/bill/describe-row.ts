import { median } from '../median';
import type { PlacedWord } from '../page/level';
import { lineText } from '../page/text-lines';
import type { Column } from './columns';
import type { ColumnKind } from './headings';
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
}

/** A ruled line beside a code is read as part of it. */
const HSN = /(\d{8}|\d{6}|\d{4})/;

export function describeRow(row: TableRow, { columns, rows }: ItemTable): RowTexts {
  const cell = (kind: ColumnKind) =>
    columns
      .filter(column => column.kind === kind)
      .flatMap(column => row.cells.get(column) ?? [])
      .map(({ text }) => text)
      .join('');
  const names = nameColumns(columns);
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
  const hsn = HSN.exec(cell('hsn').replace(/^[Il1](?=(\d\d){2,4}$)/, ''))?.[1];
  return {
    description: cleanName(rest),
    product_code: cell('code'),
    hsn: hsn ?? HSN.exec(remarks.hsn ?? '')?.[1] ?? '',
    printed_pack: cell('pack'),
    unit: cell('unit').replace(/[^A-Za-z]/g, ''),
    batch: cell('batch').replace(/^\W+|\W+$/g, '') || (remarks.batch ?? ''),
    mfg_date: readMonthOrDay(cell('made') || (remarks.made ?? '')),
    expiry_date: readMonthOrDay(cell('expiry') || (remarks.expiry ?? '')),
    gstRate: Number.isNaN(gstRate) ? null : gstRate,
  };
}

/** A name's words may stand apart so that they look like columns; those have no heading. */
function nameColumns(columns: Column[]): Column[] {
  const start = columns.findIndex(({ kind }) => kind === 'name');
  if (start < 0) return columns.slice(0, 1);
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

function cleanName(text: string): string {
  return (
    text
      .replace(/^\W+/, '')
      .replace(/\b(\d+)[oO]+\b/g, digits => digits.replace(/o/gi, '0'))
      // Blanks that the recogniser left out.
      .replace(/([a-z])([A-Z])/g, '$1 $2')
      .replace(/\s+/g, ' ')
      .trim()
  );
}
