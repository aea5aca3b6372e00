import { type Measure, measureInText } from '@zarvo/bill-model/bill-read/measures';
import type { PlacedWord } from '../page/level';
import { inCapitals, lineText } from '../page/text-lines';
import type { ReadCharacter } from '../text/read-text';
import { type Column, inReadingOrder } from './column';
import { takeFreeGoods } from './free-goods';
import type { ColumnKind } from './headings';
import { readCode } from './hsn-codes';
import { readMonthOrDay } from './printed-dates';
import { takeRemarks } from './remarks';
import type { ItemTable } from './table';
import type { TableRow } from './table-rows';

/** What a line says apart from its figures. */
export interface RowTexts {
  description: string;
  product_code: string;
  hsn: string;
  printed_pack: string;
  batch: string;
  /** How the batch may be printed as well, which all lines together tell; mostly empty. */
  other_batch: string;
  /** The batch as the recogniser saw it; none where it's unclear. */
  batchSigns: ReadCharacter[];
  mfg_date: string;
  expiry_date: string;
  /** From a remark such as "GST 18%"; null without one. */
  gstRate: number | null;
  /** From a remark such as "Free: 2" or "(2 Nos Free)". */
  free: number;
  /** Such as 10+1, which doesn't say whether the free goods came; mostly empty. */
  scheme: string;
  /** What is printed but can't be told for sure, and so is left empty. */
  unclear: string[];
}

const CLEAR_BATCH = 0.65;
/** "HT72537/11-28" under "Batch/Exp" */
const BATCH_AND_DATE =
  /^(.*?\d.*?)[\s/|,]+(\d{1,2}([-/.])\d{1,2}\3\d{2,4}|(?:\d{1,2}[-/.' ]|\d\d|[a-z]{3}[-/.' ]?)\d{2,4})$/i;
/** Makers print theirs over the name. */
const MATERIAL_CODE = /^(\d{5,}) +(?=[a-z]{2})(.*)$/i;

export function describeRow(
  row: TableRow,
  { columns, secondColumns }: Pick<ItemTable, 'columns' | 'secondColumns'>,
  codes: Set<string>,
): RowTexts {
  const wordsOf = (kind: ColumnKind) =>
    [...columns, ...secondColumns]
      .filter(column => column.kind === kind)
      .flatMap(column => row.cells.get(column) ?? []);
  const cell = (kind: ColumnKind) =>
    wordsOf(kind)
      .map(({ text }) => text)
      .join('');
  const told = takeFreeGoods(row.name.map(lineText).join('\n'));
  const { rest, remarks } = takeRemarks(told.rest.replaceAll('\n', ' '));
  const batches = new Set(row.name.flatMap(line => takeRemarks(lineText(line)).remarks.batch ?? []));
  const [, ownCode = '', name = rest] = MATERIAL_CODE.exec(rest) ?? [];
  const gstRate = Number(/^\d{1,2}(\.\d+)?(?=%|$)/.exec(remarks.gst ?? '')?.[0] ?? Number.NaN);

  const ownHsn = readCode(wordsOf('hsn'), codes);
  const hsn = ownHsn === '' ? (/^(\d\d){2,4}$/.exec(remarks.hsn ?? '')?.[0] ?? '') : ownHsn;
  const dated = datedBatch(row, columns);
  const batch = cell('batch').replace(/^\W+|\W+$/g, '') || (dated?.batch ?? remarks.batch ?? '');
  const signed = [...wordsOf('batch'), ...wordsOf('expiry'), ...row.name.flatMap(({ words }) => words)];
  const batchSigns = signsOf(batch, signed);
  // Whether an O is a 0 is another question.
  const isClear =
    batchSigns.every(({ certainty, twin }) => certainty + twin >= CLEAR_BATCH) && !hasGap(wordsOf('batch'));
  const dates = {
    made: cell('made') || remarks.made,
    expiry: dated?.expiry ?? (cell('expiry') || remarks.expiry),
  };
  const [made, expiry] = [readMonthOrDay(dates.made ?? ''), readMonthOrDay(dates.expiry ?? '')];
  const unclear = [
    ...(hsn === null ? ['HSN code'] : []),
    ...(isClear ? [] : ['batch']),
    ...(batches.size > 1 ? ['how many are of each batch'] : []),
    ...(dates.made && !made ? ['manufacturing date'] : []),
    ...(dates.expiry && !expiry ? ['expiry date'] : []),
    ...(row.unclearUnit ? ['unit'] : []),
  ];
  return {
    description: cleanName(name),
    product_code: cell('code') || ownCode,
    hsn: hsn ?? '',
    printed_pack: mendUnits(packIn(row, columns)),
    batch: isClear ? inCapitals(batch) : '',
    other_batch: '',
    batchSigns: isClear ? batchSigns : [],
    mfg_date: made,
    expiry_date: expiry,
    gstRate: Number.isNaN(gstRate) ? null : gstRate,
    free: Number(/^\d+/.exec(remarks.free ?? '')?.[0] ?? told.free),
    scheme: told.scheme || schemeBeside(row, columns),
    unclear,
  };
}

/** Under "GST" a "9+9" is none. */
const SCHEMES: readonly (ColumnKind | '')[] = ['', 'discount', 'free', 'pack'];

/** "10+1" in a column whose figures aren't taken off. */
function schemeBeside({ cells }: TableRow, columns: Column[]): string {
  const texts = columns
    .filter(({ kind }) => SCHEMES.includes(kind))
    .map(column => (cells.get(column) ?? []).map(({ text }) => text).join(''));
  return texts.find(text => /^\d+\+\d+$/.test(text)) ?? '';
}

function datedBatch({ cells }: TableRow, columns: Column[]): { batch: string; expiry: string } | undefined {
  const place = columns.findIndex(({ kind, heading }) => kind === 'expiry' && /batch|\blot/i.test(heading));
  if (place < 0) return undefined;
  // Batches of one length leave white before their dates.
  const parts = columns.slice(place, place + 2).filter((column, index) => !index || !column.heading);
  const text = lineText({ words: parts.flatMap(column => cells.get(column) ?? []) });
  const [, batch = '', expiry = ''] = BATCH_AND_DATE.exec(text) ?? [];
  return batch ? { batch, expiry } : undefined;
}

/**
 * "20 x 500" may stand so far from its "ML" that it looks like a column of its own; and beside "Pkg" may stand "Packs",
 * which counts them.
 */
function packIn({ cells }: TableRow, columns: Column[]): string {
  const textOf = (...parts: Column[]) =>
    inReadingOrder(parts.flatMap(column => cells.get(column) ?? [])).reduce(
      (all, { text }) => all + text,
      '',
    );
  const texts = columns.flatMap((column, index) => {
    const next = columns[index + 1];
    if (column.kind !== 'pack') return [];
    const size = textOf(column);
    // "Packing (Kg)", "Pkt Size (Gms)"
    const measured = size ? column.heading.split(/\W+/).map(unit => size + unit) : [];
    return next && !next.heading ? [size, textOf(column, next), ...measured] : [size, ...measured];
  });
  return texts.find(text => measureInText(text)) ?? texts.find(Boolean) ?? '';
}

/** What one pack holds, by its column or else by the name. */
export function packOf({ printed_pack, description }: RowTexts): Measure | undefined {
  return measureInText(printed_pack) ?? measureInText(description);
}

/** In heights of the letters: between words that stand so far apart some signs were overlooked. */
const GAP = 1;

function hasGap(words: PlacedWord[]): boolean {
  return words.some((word, index) => {
    const before = words[index - 1];
    const isBeside = before && Math.abs(word.y - before.y) < word.height / 2;
    return isBeside && word.left - before.right > GAP * word.height;
  });
}

/** The characters of a text that stands in these words. */
function signsOf(text: string, words: PlacedWord[]): ReadCharacter[] {
  // Words may have lost their first characters.
  const signs = words.flatMap(word => word.characters.slice(-word.text.length));
  const at = signs
    .map(sign => sign.text)
    .join('')
    .indexOf(text);
  return at < 0 ? [] : signs.slice(at, at + text.length);
}

/** "5 Ltr", "500 ml" and "17.8% SL" with their L read as 1. */
const MISREAD_L = /(?<=\d ?)1(?=trs?\b)|(?<=\d ?m)1\b|(?<=% ?s)1\b/gi;

function mendUnits(text: string): string {
  return text.replace(MISREAD_L, (_, at: number) => (/[A-Z]/.test(text.slice(at - 1, at + 2)) ? 'L' : 'l'));
}

function cleanName(text: string): string {
  return (
    mendUnits(text)
      // The end of what was said of the line above.
      .replace(/^\W*free\)/i, '')
      .replace(/^\W+/, '')
      .replace(/\b(\d+)[oO]+\b/g, digits => digits.replace(/o/gi, '0'))
      .replace(/\s+/g, ' ')
      .trim()
  );
}
