import type { PrintedBill } from '@zarvo/native-contract/control/bill-reads';
import type { PlacedWord } from '../page/level';
import { asLetters, inCapitals, lineText, type TextLine } from '../page/text-lines';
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

/** Nothing proves a bill's number and date, so that the user is asked to compare what was hard to read. */
export function headerNotes({ invoice_number, invoice_date }: BillHeader, above: TextLine[]): string {
  const words = above.flatMap(line => line.words);
  const isClear = (value: string) =>
    words.every(({ text, certainty }) => certainty >= CLEAR || !inCapitals(text).includes(value.slice(-4)));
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
