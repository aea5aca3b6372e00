/*
 * Takes a snapshot of a read bill as it was before the user changed it, for later comparison with
 * the saved one. Entries with a bill line are recorded from that line's figures, those without one
 * from the printed fields alone. Goods come first and charges after them, and that order matters
 * because a line's place in the record serves as its number in the outcome.
 */
import type { ReadLine } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { type BillLine, type BillTax, isChargeLine, lineUnits } from '../bill-line';
import { lineRate } from '../line-figures';
import { readDate, readMadeDate } from './read-date';
import type {
  BillReadHeader,
  BillReadRecord,
  BillReadRecordLine,
  ReadChargeEntry,
  ReadLineEntry,
} from './read-entries';
import { readBatch } from './read-lines';

/**
 * The words as printed, with how the item was matched; a bill line doesn't supply these, so they
 * are passed beside it.
 */
type PrintedFields = Pick<BillReadRecordLine, 'description' | 'code' | 'hsn' | 'match'>;

/** What a line was before any change by the user, where no item was sure. */
export function recordLineOfRead(id: string, read: ReadLine, billDate: string): BillReadRecordLine {
  // The printed fields are laid over the empty values, so they must come after the spread. Units
  // and rate stay 0 even if the read has them, and a missing GST rate becomes 0.
  return {
    ...unpricedLine(id, {
      description: read.description,
      code: read.product_code,
      hsn: read.hsn,
      match: 'none',
    }),
    gst: read.gst_rate ?? 0,
    batch: readBatch(read),
    mfg: readMadeDate(read.mfg_date, billDate),
    exp: readDate(read.expiry_date),
  };
}

/**
 * Holds a neutral value for each figure. With priced false, later comparison passes over units,
 * rate and discount.
 */
function unpricedLine(id: string, printed: PrintedFields): BillReadRecordLine {
  return {
    id,
    ...printed,
    charge: false,
    product: '',
    priced: false,
    units: 0,
    rate: 0,
    discount: 0,
    gst: 0,
    batch: '',
    mfg: '',
    exp: '',
    amount: 0,
  };
}

/**
 * Records the figures of a bill line. The charge flag can be forced, since a printed charge may be
 * billed with an ordinary item, whose line type wouldn't show it.
 */
export function recordLineOfBill(
  line: BillLine,
  printed: PrintedFields,
  tax: BillTax,
  charge = isChargeLine(line),
): BillReadRecordLine {
  return {
    id: line.id,
    ...printed,
    charge,
    product: line.product_id,
    priced: true,
    units: lineUnits(line),
    rate: lineRate(line, tax),
    discount: line.discount_amount,
    gst: line.gst_rate,
    batch: line.batch_number,
    mfg: line.manufactured,
    exp: line.expiry,
    amount: charge ? lineRate(line, tax) : 0,
  };
}

/**
 * What is known once a read has been matched and its supplier looked up; entries may still lack a
 * bill line.
 */
export interface TakenRead {
  header: BillReadHeader;
  lines: readonly ReadLineEntry[];
  charges: readonly ReadChargeEntry[];
  /** The account chosen for the supplier, or empty. */
  party: string;
  /** Items that the supplier sold before. */
  bought: string[];
  tax: BillTax;
  billDate: string;
}

export function billReadRecord({
  header,
  lines,
  charges,
  party,
  bought,
  tax,
  billDate,
}: TakenRead): BillReadRecord {
  // Without a read behind the header, the list of reads is empty and the supplier name is ''.
  return {
    reads: header.read ? [header.read.id] : [],
    header: header.source,
    supplier_gstin: header.supplierGstin,
    supplier_name: header.read?.result.supplier_name ?? '',
    invoice_number: header.invoiceNumber,
    invoice_date: header.invoiceDate,
    party,
    lines: [
      ...lines.map(entry => recordOfLine(entry, tax, billDate)),
      ...charges.map(entry => recordOfCharge(entry, tax)),
    ],
    bought,
  };
}

/**
 * Here the presence of a bill line decides: with one its figures and match are kept, without one
 * the match becomes 'none'.
 */
function recordOfLine({ id, read, match, line }: ReadLineEntry, tax: BillTax, billDate: string) {
  const { description, product_code: code, hsn } = read;
  return line
    ? recordLineOfBill(line, { description, code, hsn, match }, tax)
    : recordLineOfRead(id, read, billDate);
}

function recordOfCharge({ id, read, line }: ReadChargeEntry, tax: BillTax): BillReadRecordLine {
  const printed = { description: read.label, code: '', hsn: '' };
  // True is passed so that a charge of 80 billed as an item is still compared by its amount.
  if (line) return recordLineOfBill(line, { ...printed, match: 'model' }, tax, true);
  const unpriced = unpricedLine(id, { ...printed, match: 'none' });
  // The printed amount is kept although the entry is unpriced, because charges are compared by
  // amount without regard to priced.
  return { ...unpriced, charge: true, gst: read.gst_rate, amount: read.amount };
}
