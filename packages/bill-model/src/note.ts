import type { SavedInvoice, SavedInvoiceLine } from '@zarvo/native-contract/books/documents/saved-invoice';
import {
  NOTE_DOCUMENT_TYPES,
  type NoteDocument,
  type NoteDocumentType,
  type NoteLine,
} from '@zarvo/native-contract/books/notes/notes';
import { addAmounts, mulDivAmount, roundAmount, splitInclusive } from './amounts';
import { isNoteType } from './document-types';

// Credit and debit notes, other purchases and other sales: lines of amounts with their GST, no goods.

export function isNoteOrOtherType(type: string): type is NoteDocumentType {
  return NOTE_DOCUMENT_TYPES.some(code => code === type);
}

/** The document came from the party, on a day of its own. */
export function isReceivedNoteType(type: string): type is 'CNR' | 'DNR' | 'OPN' {
  return type === 'CNR' || type === 'DNR' || type === 'OPN';
}

/** The account that the party's balance moves on. */
export function notePartySide(type: string): 'credit_account' | 'debit_account' {
  return type === 'CNI' || type === 'DNR' || type === 'OPN' ? 'credit_account' : 'debit_account';
}

/** The account that says what the note is for. */
export function noteOwnSide(type: string): 'credit_account' | 'debit_account' {
  return notePartySide(type) === 'credit_account' ? 'debit_account' : 'credit_account';
}

/** Only these lines may be negative: a note can lower one value and raise another. */
export function isSignedAdjustmentLine(type: string, line: NoteLine): boolean {
  return (
    isNoteType(type) &&
    line.calculation_mode === 'amount' &&
    line.quantity === 0 &&
    line.cases === 0 &&
    !line.goods_allocations?.length &&
    !isPlainAmountLine(line)
  );
}

/** Additions and deductions without GST. */
export function isPlainAmountLine({ line_type }: Pick<NoteLine, 'line_type'>): boolean {
  return line_type === 'ADD' || line_type === 'LESS';
}

export function blankNoteLine(): NoteLine {
  return {
    id: '',
    product_id: '',
    sku: '',
    name: '',
    description: '',
    hsn: '',
    line_type: 'ITEM',
    pieces_per_case: 0,
    batch_id: '',
    batch_number: '',
    manufactured: '',
    expiry: '',
    cases: 0,
    conversion_basis: 'units',
    quantity_conversion_factor: 0,
    converted_unit: '',
    conversion_precision: 3,
    calculation_mode: 'amount',
    entered_amount: 0,
    amount_tax_basis: 'exclusive',
    quantity: 0,
    price: 0,
    gross_amount: 0,
    discount_percent: 0,
    discount_amount: 0,
    taxable_amount: 0,
    tax_rate: 0,
    cgst_rate: 0,
    cgst_amount: 0,
    sgst_rate: 0,
    sgst_amount: 0,
    igst_rate: 0,
    igst_amount: 0,
    net_amount: 0,
    original_invoice_number: '',
    original_invoice_date: '',
  };
}

/** Works the line out from its taxable amount. */
export function recalcNoteLine(line: NoteLine, isIgst: boolean): NoteLine {
  const rate = isPlainAmountLine(line) ? 0 : line.tax_rate;
  const taxable = roundAmount(line.taxable_amount);
  const half = isIgst ? 0 : mulDivAmount(taxable, rate, 200);
  const igst = isIgst ? mulDivAmount(taxable, rate, 100) : 0;
  return {
    ...line,
    tax_rate: rate,
    cgst_rate: isIgst ? 0 : rate / 2,
    sgst_rate: isIgst ? 0 : rate / 2,
    igst_rate: isIgst ? rate : 0,
    cgst_amount: half,
    sgst_amount: half,
    igst_amount: igst,
    taxable_amount: taxable,
    gross_amount: addAmounts(taxable, line.discount_amount),
    net_amount: addAmounts(taxable, addAmounts(half, addAmounts(half, igst))),
  };
}

/** Splits an amount that includes GST as bills do: CGST and SGST are equal, and no paisa of the amount is missed. */
export function lineFromInclusiveTotal(line: NoteLine, total: number, isIgst: boolean): NoteLine {
  const half = isIgst ? 0 : line.tax_rate / 2;
  const split = splitInclusive(total, half, half, isIgst ? line.tax_rate : 0);
  return { ...recalcNoteLine({ ...line, ...split }, isIgst), ...split, net_amount: roundAmount(total) };
}

/** Types an amount with GST into the line. */
export function inclusiveNoteLine(line: NoteLine, total: number, isIgst: boolean): NoteLine {
  const typed: NoteLine = {
    ...line,
    calculation_mode: 'amount',
    entered_amount: total,
    amount_tax_basis: 'inclusive',
    discount_amount: 0,
  };
  return lineFromInclusiveTotal(typed, total, isIgst);
}

function isInclusive(line: NoteLine): boolean {
  return line.calculation_mode === 'amount' && line.amount_tax_basis === 'inclusive';
}

/** A change to a line that was split from a total makes its taxable amount the typed one. */
export function patchNoteLine(line: NoteLine, change: Partial<NoteLine>, isIgst: boolean): NoteLine {
  const changed = { ...line, ...change };
  if (!isInclusive(line)) return recalcNoteLine(changed, isIgst);
  return recalcNoteLine(
    { ...changed, amount_tax_basis: 'exclusive', entered_amount: changed.taxable_amount },
    isIgst,
  );
}

/** Every line again after a change between IGST and its halves; typed totals stay. */
export function recalcNoteLines(lines: readonly NoteLine[], isIgst: boolean): NoteLine[] {
  return lines.map(line => (isPlainAmountLine(line) ? { ...line } : reworkNoteLine(line, isIgst)));
}

/** Works the line out again from the amount that was typed, with or without GST. */
export function reworkNoteLine(line: NoteLine, isIgst: boolean): NoteLine {
  return isInclusive(line)
    ? lineFromInclusiveTotal(line, line.entered_amount || line.net_amount, isIgst)
    : recalcNoteLine(line, isIgst);
}

export function noteLineTotal(line: NoteLine): number {
  const net = Math.abs(roundAmount(line.net_amount));
  if (line.line_type === 'LESS') return -net;
  if (line.line_type === 'ADD') return net;
  const taxes = addAmounts(addAmounts(line.cgst_amount, line.sgst_amount), line.igst_amount);
  return addAmounts(line.taxable_amount, taxes);
}

export function noteTotal(lines: readonly NoteLine[]): number {
  return lines.reduce((total, line) => addAmounts(total, noteLineTotal(line)), 0);
}

export function noteFromSaved(saved: SavedInvoice): NoteDocument {
  if (!isNoteOrOtherType(saved.invoice_type)) throw new Error('This invoice is not a credit or debit note');
  const noteDate = saved.invoice_date.slice(0, 10);
  return {
    invoice_type: saved.invoice_type,
    invoice_number: isOwnNumber(saved) ? '' : saved.invoice_number,
    document_series: saved.document_series,
    trade_channel: saved.trade_channel,
    invoice_date: noteDate,
    posting_date: saved.posting_date.slice(0, 10) || noteDate,
    due_date: saved.due_date.slice(0, 10),
    delivery_date: saved.delivery_date.slice(0, 10),
    payment_mode: saved.payment_mode,
    settlement_account: saved.settlement_account,
    credit_account: saved.credit_account,
    debit_account: saved.debit_account,
    party: { ...saved.party_details },
    self_details_id: saved.self_details?.id ?? '',
    is_igst: saved.is_igst,
    items: saved.items.map(line => lineFromSaved(line, saved[noteOwnSide(saved.invoice_type)])),
  };
}

/** A paper of the party that was entered without its number has the shop's own in its place. */
function isOwnNumber({ invoice_type, invoice_number, series, series_number }: SavedInvoice): boolean {
  return isReceivedNoteType(invoice_type) && invoice_number === `${series}${series_number}`;
}

function lineFromSaved(line: SavedInvoiceLine, ownAccount: string): NoteLine {
  const { account, net_amount } = line;
  const plain = Math.abs(net_amount);
  return {
    ...line,
    // The books keep an addition or deduction as its net amount alone.
    ...(isPlainAmountLine(line) && { gross_amount: plain, taxable_amount: plain }),
    original_invoice_date: line.original_invoice_date.slice(0, 10),
    // They name an account for every line. One that is only the note's own has to follow it when it changes.
    account: account === ownAccount ? '' : account,
  };
}
