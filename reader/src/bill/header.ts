import type { PrintedBill } from '@zarvo/native-contract/control/bill-reads';
import type { PlacedWord } from '../page/level';
import { asLetters, inCapitals, lineText, type TextLine } from '../page/text-lines';
import type { ReadCharacter } from '../text/read-text';
import { isOneApart } from './figures';
import { type FoundGstin, findGstins } from './gstins';
import { readBillDate, readBillNumber } from './number-and-date';
import { describeSupplier } from './supplier-details';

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
/** Of the characters of a GSTIN that was hard to read. */
const MOST_MISREAD = 2;
const BUYER =
  /^\W*to\b|\b(bill(ed)? ?to|buyer(?!.?s order)|consignee|ship(ped)? ?to|customer|sold ?to|party|receiver|recipient|details of)\b/i;

/** Who billed whom, when and under which number; `shopGstin` is the buyer's where the service knows it. */
export function readHeader(lines: TextLine[], above: TextLine[], shopGstin: string): BillHeader {
  const { supplier, buyer } = tellApart(findGstins(lines), above, shopGstin);
  const buyerStarts = above.findIndex(line => BUYER.test(asLetters(lineText(line))));
  const top = buyerStarts < 0 ? above : above.slice(0, buyerStarts);
  return {
    supplier_gstin: supplier,
    buyer_gstin: buyer,
    invoice_number: readBillNumber(above),
    invoice_date: readBillDate(above),
    ...describeSupplier(top),
  };
}

/** The number of the first photo that shows the bill of another supplier than the first one; 0 for none. */
export function photoOfOtherBill(photos: TextLine[][], shopGstin: string): number {
  const found = photos.map(lines => {
    const gstins = findGstins(lines).filter(({ isSure }) => isSure);
    const own = tellApart(gstins, lines, shopGstin).supplier;
    return { all: gstins.map(({ gstin }) => gstin), own, number: readBillNumber(lines) };
  });
  const first = found.find(({ own, number }) => own && number);
  // The second page of a bill may tell of whoever carries the goods.
  const isOther = ({ all, own, number }: (typeof found)[number]) =>
    first && own && !first.all.includes(own) && !all.includes(first.own) && number && number !== first.number;
  return found.findIndex(isOther) + 1;
}

/** Nothing proves a bill's number and date, so that the user is asked to compare what was hard to read. */
export function headerNotes({ invoice_number, invoice_date }: BillHeader, above: TextLine[][]): string {
  const words = above.flat().flatMap(line => line.words);
  // Two photos may show it, and one of them a 1 for a stroke.
  const isDoubtful = above
    .map(readBillNumber)
    .some(other => other !== invoice_number && other !== '' && isOneApart(other, invoice_number));
  const isClear = (value: string) =>
    words.every(({ text, characters }) => {
      const at = inCapitals(text).indexOf(value.slice(-4));
      // The colon before a number, and the strokes in it, are faint and say nothing.
      const signs = characters.slice(at < 0 ? characters.length : Math.max(0, at + 4 - value.length));
      return signs.every(isClearSign);
    });
  const [year = '', month = '', day = ''] = invoice_date.split('-');
  const unclear = [
    ...(invoice_number && (isDoubtful || !isClear(invoice_number)) ? ['number'] : []),
    ...(day && !(isClear(`/${month}/${year}`) && isClear(`${day}/${month}`)) ? ['date'] : []),
  ];
  return unclear.length
    ? `The bill's ${unclear.join(' and ')} was hard to read: compare it with the photo.`
    : '';
}

function isClearSign({ text, certainty, other }: ReadCharacter): boolean {
  if (!/[A-Za-z0-9]/.test(text)) return true;
  // A stroke between two numbers looks like a 1.
  if (text === '1' && other === '/') return false;
  // Small and large letters look alike, and numbers are printed in capitals.
  return certainty >= CLEAR || text.toUpperCase() === other.toUpperCase();
}

function tellApart(
  found: FoundGstin[],
  above: TextLine[],
  shopGstin: string,
): { supplier: string; buyer: string } {
  const isShops = ({ gstin, isSure }: FoundGstin) =>
    gstin === shopGstin || (!isSure && differences(gstin, shopGstin) <= MOST_MISREAD);
  const buyer =
    found.find(isShops) ??
    found.find(({ line, left }, index) => {
      const heading = above.findLast(
        ({ y, words }) => y <= line.y && BUYER.test(lineText({ words: near(words, left) })),
      );
      return heading !== undefined && (index > 0 || found.length === 1);
    }) ??
    found[1];
  const supplier = found.find(({ gstin }) => gstin !== buyer?.gstin);
  return {
    supplier: supplier?.gstin ?? '',
    buyer: buyer && isShops(buyer) ? shopGstin : (buyer?.gstin ?? ''),
  };
}

function differences(gstin: string, other: string): number {
  return [...gstin].filter((character, index) => character !== other[index]).length;
}

/** Supplier and buyer often stand beside each other. */
function near(words: PlacedWord[], left: number): PlacedWord[] {
  return words.filter(word => Math.abs(word.left - left) < 12 * word.height);
}
