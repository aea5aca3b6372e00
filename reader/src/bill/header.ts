import type { PrintedBill } from '@zarvo/native-contract/control/bill-reads';
import type { PlacedWord } from '../page/level';
import { asLetters, lineText, type TextLine } from '../page/text-lines';
import { type FoundGstin, findGstins } from './gstins';
import { readDay } from './printed-dates';
import { segments } from './segments';

export type BillHeader = Pick<
  PrintedBill,
  | 'supplier_gstin'
  | 'supplier_name'
  | 'supplier_place'
  | 'supplier_phone'
  | 'supplier_address'
  | 'supplier_pincode'
  | 'invoice_number'
  | 'invoice_date'
  | 'buyer_gstin'
>;

/** Below this, a character is often another one. */
const CLEAR = 0.6;
const BUYER =
  /^\W*to\b|\b(bill(ed)? ?to|buyer|consignee|ship(ped)? ?to|customer|sold ?to|party|receiver|recipient|details of)\b/i;
const NUMBER = /\b(?:invoice|inv|bill)\.? ?(?:no|num|number|#)\b[.: #-]*/i;
const DATE = /\b(?:invoice|inv|bill)? ?(?:date|dated|dt)\b[.: -]*/i;
const ONLY_DATE = /^\W*\d{1,2}[-/. ]\w{1,9}[-/. ]\d{2,4}\W*$/;
const OTHER_DATE = /due|ack|order|challan|expiry|l\.?r|delivery|supply|e-?way/i;
/** What a bill calls itself, printed larger than its supplier at times. */
const TITLE =
  /invoice|original|duplicate|triplicate|bill of|credit|cash|memo|estimate|copy|gstin|irn\b|subject to/i;
const PHONE = /(?:\+?91[- ]?|\b0)?([6-9]\d{4}[- ]?\d{5})\b/;
const PINCODE = /\b([1-9]\d{2} ?\d{3})(?!\d)/;

/** Who billed whom, when and under which number; `shopGstin` is the buyer's where the service knows it. */
export function readHeader(lines: TextLine[], above: TextLine[], shopGstin: string): BillHeader {
  const { supplier, buyer } = tellApart(findGstins(lines), above, shopGstin);
  const buyerStarts = above.findIndex(line => BUYER.test(asLetters(lineText(line))));
  const top = buyerStarts < 0 ? above : above.slice(0, buyerStarts);
  const number = valueAt(above, NUMBER, text => /\d/.test(text) && !ONLY_DATE.test(text));
  const date = valueAt(above, DATE, text => readDay(text) !== '', OTHER_DATE);
  return {
    supplier_gstin: supplier,
    buyer_gstin: buyer,
    invoice_number: (number.split(/\s+(?=\D*dat|dt)/i)[0] ?? '').replace(/[^\w)]+$/, '').replaceAll(' ', ''),
    invoice_date: readDay(date),
    ...describeSupplier(top),
  };
}

/** Nothing proves a bill's number and date, so that the user is asked to compare what was hard to read. */
export function headerNotes({ invoice_number, invoice_date }: BillHeader, above: TextLine[]): string {
  const words = above.flatMap(line => line.words);
  const isClear = (value: string) =>
    words.every(({ text, certainty }) => certainty >= CLEAR || !text.includes(value.slice(-4)));
  const [year = '', month = '', day = ''] = invoice_date.split('-');
  const unclear = [
    ...(invoice_number && !isClear(invoice_number) ? ['number'] : []),
    ...(day && !(isClear(`/${month}/${year}`) && isClear(`${day}/${month}`)) ? ['date'] : []),
  ];
  return unclear.length
    ? `The bill's ${unclear.join(' and ')} was hard to read: compare it with the photo.`
    : '';
}

function tellApart(
  found: FoundGstin[],
  above: TextLine[],
  shopGstin: string,
): { supplier: string; buyer: string } {
  const differences = (gstin: string) =>
    [...gstin].filter((character, index) => character !== shopGstin[index]).length;
  const buyer =
    found.find(({ gstin }) => shopGstin && differences(gstin) <= 2) ??
    found.find(({ line, left }, index) => {
      const heading = above.findLast(
        ({ y, words }) => y <= line.y && BUYER.test(lineText({ words: near(words, left) })),
      );
      return heading !== undefined && (index > 0 || found.length === 1);
    }) ??
    found[1];
  const supplier = found.find(({ gstin }) => gstin !== buyer?.gstin);
  const isShop = shopGstin && buyer && differences(buyer.gstin) <= 2;
  return { supplier: supplier?.gstin ?? '', buyer: isShop ? shopGstin : (buyer?.gstin ?? '') };
}

/** Supplier and buyer often stand beside each other. */
function near(words: PlacedWord[], left: number): PlacedWord[] {
  return words.filter(word => Math.abs(word.left - left) < 12 * word.height);
}

/** What stands behind a label, right of it or under it. */
function valueAt(lines: TextLine[], label: RegExp, fits: (text: string) => boolean, unless?: RegExp): string {
  for (const [index, line] of lines.entries()) {
    const parts = segments(line);
    for (const [place, words] of parts.entries()) {
      const text = lineText({ words });
      const found = label.exec(asLetters(text));
      if (!found || unless?.test(text.slice(0, found.index + found[0].length))) continue;
      const behind = text.slice(found.index + found[0].length);
      if (fits(behind)) return behind;
      const right = lineText({ words: parts[place + 1] ?? [] }).replace(/^[\s:.-]+/, '');
      if (fits(right)) return right;
      const left = words[0]?.left ?? 0;
      const under = segments(lines[index + 1] ?? { y: 0, height: 0, words: [] }).find(
        ([first]) => first && Math.abs(first.left - left) < 2 * first.height,
      );
      const below = lineText({ words: under ?? [] });
      if (fits(below)) return below;
    }
  }
  return '';
}

/** The largest print at the top is the supplier's name; his address stands below it. */
function describeSupplier(top: TextLine[]) {
  const parts = top.flatMap(line =>
    segments(line).map(words => ({ line, words, text: lineText({ words }) })),
  );
  const names = parts.filter(({ text }) => /[a-z]{3}/i.test(text) && !TITLE.test(text));
  const largest = Math.max(0, ...names.map(({ words }) => heightOf(words)));
  const name = names.find(({ words }) => heightOf(words) > 0.85 * largest);
  const text = top.map(lineText).join('\n');
  const below = parts.filter(({ line }) => name && line.y > name.line.y);
  const withPincode = below.find(part => PINCODE.test(part.text) && !PHONE.test(part.text));
  const pincode = PINCODE.exec(withPincode?.text ?? '');
  const address = below
    .filter(
      ({ line, text: words }) =>
        line.y <= (withPincode?.line.y ?? 0) && !TITLE.test(words) && !DATE.test(words),
    )
    .map(part => part.text)
    .join(', ');
  return {
    supplier_name: name?.text.replace(/([a-z])([A-Z])/g, '$1 $2') ?? '',
    supplier_phone: PHONE.exec(text)?.[1]?.replace(/\D/g, '') ?? '',
    supplier_pincode: pincode?.[1]?.replace(' ', '') ?? '',
    supplier_place: placeBefore(withPincode?.text.slice(0, pincode?.index) ?? ''),
    supplier_address: address.replace(PINCODE, '').replace(/[\s,-]+$/, ''),
  };
}

function heightOf(words: PlacedWord[]): number {
  return words.reduce((sum, { height }) => sum + height, 0) / words.length;
}

function placeBefore(text: string): string {
  const words = text
    .replace(/\b(pin|code)\b/gi, ' ')
    .split(/[,;.]/)
    .map(part => part.replace(/[^A-Za-z ]/g, '').trim());
  return words.findLast(part => part.length > 2) ?? '';
}
