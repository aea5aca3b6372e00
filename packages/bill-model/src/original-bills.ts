import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import { type BillLine, type BillTax, roundQuantity } from './bill-line';
import { sameBatchNumber, setLineBatch } from './line-batches';
import { recomputeLine } from './line-figures';

/** The key of an original bill typed by hand. */
export const TYPED_ORIGINAL_KEY = 'typed';
/** Marks, among the choices of a batch, one known only from the original bills. */
export const BOUGHT_BATCH_PREFIX = 'bought:';

type Original = Pick<BillLine, 'original_invoice_number' | 'original_invoice_date'>;

/**
 * Tells a party's bills apart by what a return says of them, however their numbers were typed. The books tell bills of all
 * parties apart in the same way (`isNamedBill`).
 */
export function namedBillKey(number: string, date: string): string {
  return `${number.trim().toUpperCase()}|${date.slice(0, 10)}`;
}

export function originalKey({ original_invoice_number, original_invoice_date }: Original): string {
  return namedBillKey(original_invoice_number, original_invoice_date);
}

/** Saved line → its original bill: a line that keeps it is not asked for what it lacks. */
export function savedOriginalKeys(items: readonly (Original & { id: string })[]): Map<string, string> {
  return new Map(items.map(item => [item.id, originalKey(item)]));
}

/** The goods come back as they were billed: same batch, rate and GST. */
export function chooseOriginalBill(line: BillLine, key: string, tax: BillTax): BillLine {
  const original = line.ref_invoices.find(other => other.key === key);
  if (!original) return { ...line, ref_key: '', original_invoice_number: '', original_invoice_date: '' };
  return recomputeLine(
    {
      ...withOriginalBatch(line, original),
      gst_rate: original.tax_rate,
      ref_key: key,
      original_invoice_number: original.invoice_no,
      original_invoice_date: original.invoice_date.slice(0, 10),
      unit_price: original.unit_price,
      included_unit_price: original.included_unit_price,
      takes_gst_left: undefined,
    },
    tax,
  );
}

function withOriginalBatch(line: BillLine, original: ReturnBillLine): BillLine {
  const batch =
    line.batches.find(({ id }) => id === original.batch_id) ??
    line.batches.find(({ number }) => sameBatchNumber(number, original.batch));
  return batch || !original.batch.trim()
    ? setLineBatch(line, batch?.id ?? '')
    : { ...line, ...boughtBatch(original) };
}

function boughtBatch({ batch, manufactured, expiry }: ReturnBillLine) {
  return { batch_id: '', batch_number: batch, manufactured, expiry };
}

export function setTypedOriginal(line: BillLine, number: string, date: string): BillLine {
  return {
    ...line,
    ref_key: TYPED_ORIGINAL_KEY,
    original_invoice_number: number.toUpperCase(),
    original_invoice_date: date,
  };
}

/** A saved or typed original that the engine lists is that listed one. */
export function matchTypedOriginal(line: BillLine): BillLine {
  if (line.ref_key || !line.original_invoice_number) return line;
  const [match] = likeliestOriginals(line);
  return match ? { ...line, ref_key: match.key } : line;
}

/**
 * The lines of its bill that the goods can have been on: those of their batch first, then at the nearest price. Free goods
 * may stand there beside those that were paid.
 */
export function likeliestOriginals(line: BillLine): ReturnBillLine[] {
  const isOther = ({ batch }: ReturnBillLine) => Number(!sameBatchNumber(batch, line.batch_number));
  const priceOff = (original: ReturnBillLine) =>
    Math.abs(original.included_unit_price - line.included_unit_price);
  return originalsOfBill(line).sort(
    (one, other) => isOther(one) - isOther(other) || priceOff(one) - priceOff(other),
  );
}

/** In the bill's order. */
export function originalsOfBill(line: BillLine): ReturnBillLine[] {
  const bill = originalKey(line);
  return line.ref_invoices.filter(
    ({ invoice_no, invoice_date }) => namedBillKey(invoice_no, invoice_date) === bill,
  );
}

/**
 * The state by which a return is taxed: goods come back with the kind of tax that they were billed with, also where the
 * party's state was corrected since. A saved return keeps its own.
 */
export function returnState(lines: readonly BillLine[], partyState: string): string {
  if (lines.some(line => line.invoice_item_id)) return partyState;
  const states = lines.flatMap(
    ({ ref_invoices, ref_key }) => ref_invoices.find(({ key }) => key === ref_key)?.state_code || [],
  );
  const [state, another] = new Set(states);
  return state && !another ? state : partyState;
}

/** The goods came back from a bill on which they were free. */
export function wasGivenAway({ ref_invoices, ref_key }: BillLine): boolean {
  return ref_invoices.find(({ key }) => key === ref_key)?.included_unit_price === 0;
}

/** How many units of the item can still come back on the chosen bill; null when none is chosen. */
export function originalUnitsLeft(line: BillLine): number | null {
  const original = line.ref_invoices.find(({ key }) => key === line.ref_key);
  return original ? Math.max(0, roundQuantity(original.bill_quantity - original.returned)) : null;
}

export function pickOriginalBatch(line: BillLine, batchText: string): BillLine {
  const original = line.ref_invoices.find(({ batch }) => sameBatchNumber(batch, batchText));
  return original ? { ...line, ...boughtBatch(original) } : line;
}

/** Units bought by batch number, in capitals. */
export function originalBatchQuantities(line: Pick<BillLine, 'ref_invoices'>): Map<string, number> {
  const quantities = new Map<string, number>();
  for (const { batch, quantity } of line.ref_invoices) {
    const number = batch.trim().toUpperCase();
    quantities.set(number, roundQuantity((quantities.get(number) ?? 0) + quantity));
  }
  return quantities;
}
