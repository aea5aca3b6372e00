import { toPaise } from '@zarvo/values/rounding';
import type { PlacedWord } from '../page/level';
import { asLetters, lineText, type TextLine } from '../page/text-lines';
import { type Column, columnAt } from './column';
import { isOneApart, joinFigures, MONEY, otherReadings, readFigure } from './figures';
import { findHeadings, isTaxTable } from './headings';
import type { Roles } from './roles';
import { segments } from './segments';
import { kindNamed, type SumKind } from './sum-kinds';
import { namesTotal, oneBelowTheOther } from './sums-side-by-side';
import type { ItemTable } from './table';
import { besideTaxRow, isTaxRow, withoutTaxedValue } from './tax-rows';
import { isUnit } from './units';

// What stands under the lines: taxes, charges, round off and the total, each an amount with its words before it.

export interface PrintedSum {
  kind: SumKind;
  label: string;
  /** In paise. */
  amount: number;
  /** What it is where one digit was misread. */
  others: number[];
}

/** Words that are put right where one letter was misread: the shop's charges are found by them. */
const CHARGES = [
  'Freight',
  'Transport',
  'Loading',
  'Unloading',
  'Packing',
  'Insurance',
  'Hamali',
  'Cartage',
  'Discount',
];

export function printedSums({ below, columns }: ItemTable, roles: Roles): PrintedSum[] {
  const printed = sumsOf(below, amount => columnAt(columns, amount) === roles.amount);
  const hasTaxes = printed.some(({ kind }) => TAXES.includes(kind));
  const sums = hasTaxes ? printed : [...printed, ...taxesUnderColumns(below, columns)];
  return sums.every(({ kind }) => kind === 'taxable') && saysTotalInWords(below)
    ? sums.map(sum => ({ ...sum, kind: 'net' }))
    : sums;
}

/** Where nothing else tells them, the taxes stand in the row of totals, under columns of their own. */
function taxesUnderColumns(below: TextLine[], columns: Column[]): PrintedSum[] {
  const totals = below.find(isRowOfTotals);
  return (totals?.words ?? []).flatMap(word => {
    const column = columnAt(columns, word);
    if (column?.kind !== 'tax' || !MONEY.test(word.text)) return [];
    const kind = TAXES.find(tax => tax !== 'gst' && column.heading.toLowerCase().includes(tax)) ?? 'gst';
    return [{ ...taxableSum(word), kind }];
  });
}

/** A bill without taxes or charges may have nothing but this row, and its amount in words under it. */
function saysTotalInWords(below: TextLine[]): boolean {
  const totals = below.findIndex(isRowOfTotals);
  const next = below.slice(totals + 1, totals + 3).map(line => asLetters(lineText(line)));
  return totals >= 0 && next.some(text => /\brupees\b|\binr\b|in ?words/i.test(text));
}

/** Of a photo without any lines of the bill; none where it shows no totals, but the top of the bill. */
export function sumsAlone(lines: TextLine[]): PrintedSum[] {
  const sums = sumsOf(lines, () => false);
  return sums.some(({ kind }) => TOTALS.has(kind)) ? sums : [];
}

const NOTE = /note|\bc\.?n\b/i;

const TOTALS: ReadonlySet<SumKind> = new Set(['taxable', 'cgst', 'sgst', 'igst', 'net']);

function sumsOf(printed: TextLine[], isLineAmount: (word: PlacedWord) => boolean): PrintedSum[] {
  const below = oneBelowTheOther(printed);
  const taxTables = findHeadings(below).filter(({ first, last }) => isTaxTable(below.slice(first, last + 1)));
  const sums: PrintedSum[] = [];
  let inTaxTable = false;
  for (const [index, line] of below.entries()) {
    // Their amounts weren't read: what came before isn't what is to be paid.
    if (namesTotal(line)) sums.splice(0, sums.length, ...sums.map(withoutTotal));
    if (taxTables.some(({ first, last }) => index >= first && index <= last)) {
      inTaxTable = true;
      sums.push(...sumBeside(line));
      continue;
    }
    const text = lineText(line);
    if (isTaxRow(line) || (inTaxTable && /^\W*\d{4}/.test(text))) {
      sums.push(...sumsIn(besideTaxRow(line), isLineAmount));
      continue;
    }
    // The table of taxes ends with its own totals, the taxable value first.
    const total = inTaxTable && /^\W*total/i.test(text) && line.words.find(word => MONEY.test(word.text));
    sums.push(...(total ? [taxableSum(total)] : sumsIn(line, isLineAmount)));
    inTaxTable = false;
  }
  return withoutOtherDues(sums).map(withGoodsTotal);
}

function withoutTotal(sum: PrintedSum): PrintedSum {
  return sum.kind === 'net' ? { ...sum, kind: 'taxable' } : sum;
}

/** "Total" before the taxes is what the goods come to; behind them it's what is to be paid. */
function withGoodsTotal(sum: PrintedSum, index: number, sums: PrintedSum[]): PrintedSum {
  const behind = sums.slice(index + 1).map(({ kind }) => kind);
  const isOfGoods =
    sum.kind === 'net' &&
    /^\W*total\W*(amount|amt|value|rs)?\W*$/i.test(sum.label) &&
    behind.some(kind => TAXES.includes(kind)) &&
    behind.lastIndexOf('net') > behind.findIndex(kind => TAXES.includes(kind));
  return isOfGoods ? { ...sum, kind: 'taxable' } : sum;
}

const TAXES: readonly SumKind[] = ['cgst', 'sgst', 'igst', 'gst'];

/** "Total GST" is IGST or both halves, as the two states say, unless these stand there, too. */
export function withHalvesOfTax(sums: PrintedSum[], isOtherState: boolean): PrintedSum[] {
  const others = sums.filter(({ kind }) => kind !== 'gst');
  if (others.some(({ kind }) => TAXES.includes(kind))) return others;
  return sums.flatMap(sum => {
    if (sum.kind !== 'gst') return [sum];
    const half = { ...sum, amount: sum.amount / 2, others: [] };
    return isOtherState
      ? [{ ...sum, kind: 'igst' }]
      : [
          { ...half, kind: 'cgst' },
          { ...half, kind: 'sgst' },
        ];
  });
}

/** Under the bill's own total some bills go on to what the shop has to pay in all. */
function withoutOtherDues(sums: PrintedSum[]): PrintedSum[] {
  const isDue = ({ kind }: PrintedSum) => kind === 'credit' || kind === 'debt';
  const first = sums.findIndex(isDue);
  const total = sums.findLastIndex(({ kind }, index) => kind === 'net' && index < first);
  const hasTotal = total >= 0 && !sums.slice(total).some(({ kind }) => TAXES.includes(kind));
  let dues = 0;
  return sums.flatMap(sum => {
    const { kind, label, amount } = sum;
    if (kind === 'debt') dues += Math.abs(amount);
    if (kind === 'credit') dues -= Math.abs(amount);
    // Above the total a credit note is one of the amounts that make it.
    if (isDue(sum)) return !hasTotal && NOTE.test(label) ? [{ ...sum, kind: 'less' }] : [];
    return hasTotal && kind === 'net' && dues ? [{ ...sum, amount: amount - dues, others: [] }] : [sum];
  });
}

/** In words, with its amount: what stands before may be the headings of the table. */
const LONGEST_SUM = 4;

/** Some bills have their sums beside the table of taxes, the first of them beside its heading. */
function sumBeside(line: TextLine): PrintedSum[] {
  const parts = segments(line);
  const found = parts.flatMap((words, place) => {
    if (!words.some(({ text }) => MONEY.test(text))) return [];
    const hasLabel = words.some(({ text }) => /[a-z]{2}/i.test(text));
    const sum = hasLabel ? words : [...(parts[place - 1] ?? []), ...words];
    return sumsIn({ ...line, words: sum.slice(-LONGEST_SUM) }, () => false);
  });
  return found.filter(({ kind }) => kind !== 'other');
}

function mendLabel(label: string): string {
  return label.replace(/[A-Za-z]{6,}/g, word => {
    const known = CHARGES.find(charge => isOneApart(charge.toLowerCase(), word.toLowerCase()));
    return known ?? word;
  });
}

function taxableSum(word: PlacedWord): PrintedSum {
  return {
    kind: 'taxable',
    label: '',
    amount: toPaise(readFigure(word)?.value ?? 0),
    others: otherReadings(word).map(toPaise),
  };
}

/** Totals under several columns; their word may stand a little higher, on a line of its own. */
function isRowOfTotals({ words }: TextLine): boolean {
  const text = lineText({ words });
  const isNamed = /^\W*(sub ?-?)?total/i.test(text) && !/gst/i.test(text);
  return (isNamed || !/[a-z]/i.test(text)) && words.filter(word => MONEY.test(word.text)).length > 1;
}

function sumsIn(printed: TextLine, isLineAmount: (word: PlacedWord) => boolean): PrintedSum[] {
  const line = { ...printed, words: withoutTaxedValue(joinFigures(printed.words)) };
  // Only the one of the lines' amounts is wanted.
  if (isRowOfTotals(line)) {
    const total = line.words.find(word => MONEY.test(word.text) && isLineAmount(word));
    return total ? [taxableSum(total)] : [];
  }
  const found: PrintedSum[] = [];
  let label = '';
  for (const segment of segments(line)) {
    const words: string[] = [];
    for (const word of segment) {
      const figure = readFigure(word);
      // The last digit of the last figure is easily overlooked, and a total may be printed without paise.
      const isLast =
        word === line.words.at(-1) && /\d[.,]\d$|^(\d{1,3}(,\d\d)*,)?\d{3,}(\/[-=]?)?$/.test(word.text);
      const isAmount = figure && (MONEY.test(word.text) || isLast);
      // "@ 2.50 %", "235.00 Units" and "CGST 9% on 9,508.56" are none.
      const place = line.words.indexOf(word);
      const [before = '', next = ''] = [place - 1, place + 1].map(at => line.words[at]?.text);
      const isOther = /^[o0]n$/i.test(before) || /^(%|units?\b)/i.test(next) || isUnit(next);
      if (!isAmount || figure.unit || isOther) {
        words.push(word.text);
        continue;
      }
      const isCurrency = label !== '' && /^\W*(rs|inr)\W*$/i.test(words.join(' '));
      const own = mendLabel(isLabel(words) && !isCurrency ? words.join(' ') : label);
      const named = kindNamed(own);
      const isWhole = /\/[-=]?$/.test(word.text);
      const unnamed = MONEY.test(word.text) || isWhole ? 'unnamed' : null;
      const kind = named === undefined ? (own ? 'other' : unnamed) : named;
      const isMinus = figure.value < 0 || /\(-\)|-$/.test(own);
      // "CR/DR NOTE 0.00" stands on forms for what this bill has none of.
      if (kind && figure.value !== 0) {
        found.push({
          kind,
          label: own.replace(/[^A-Za-z)]+$/, '').trim(),
          amount: toPaise(isMinus ? -Math.abs(figure.value) : figure.value),
          others: otherReadings(word).map(toPaise),
        });
      }
      words.length = 0;
      label = '';
    }
    if (isLabel(words)) label = words.join(' ');
  }
  return found;
}

/** Between "Total" and its amount many bills count their goods: "68 NOS". */
const UNITS = /^[\d,. ]*(nos|pcs|pkts?|bags?|kgs?|ltrs?|units?|cases?|box(es)?)\W*$/i;

function isLabel(words: string[]): boolean {
  const text = words.join(' ');
  return /[a-z]{2}/i.test(text) && !UNITS.test(text);
}
