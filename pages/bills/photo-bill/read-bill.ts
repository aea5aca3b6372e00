import type { BillLine, BillTax } from '@zarvo/bill-model/bill-line';
import { headerFromQr, headerFromRead, supplierByGstin } from '@zarvo/bill-model/bill-read/header';
import type { BillReadHeader } from '@zarvo/bill-model/bill-read/read-entries';
import { matchBillRead, withSameWorth } from '@zarvo/bill-model/bill-read/read-lines';
import { billReadRecord } from '@zarvo/bill-model/bill-read/read-record';
import { withPrintedTotal } from '@zarvo/bill-model/bill-read/round-off';
import { billTaxFor } from '@zarvo/bill-model/bill-tax';
import type { BillReadAnswer } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { BillParty } from '@zarvo/native-contract/books/document-fields';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { DocumentSeries } from '@zarvo/native-contract/books/vouchers/vouchers';
import { cleanGstin } from '@zarvo/values/gstin';
import type { PhotoBillFields, PhotoBillState } from '~/runtime/photo-bill/photo-bill';
import { workingDate } from '~/runtime/working-date';
import { obviousBooks, type TransactionType } from '../bill-entry/bill-books';
import { type PartyOption, partyFromAccount } from '../bill-party';

// What the photo bill does by itself, as soon as the books have what it takes.

/** What is known of the books; a list that hasn't come yet is absent. */
export interface PhotoBillBooks {
  companyState: string;
  parties: readonly PartyOption[] | undefined;
  items: readonly StockItem[] | undefined;
  gstRates: readonly number[] | undefined;
  types: TransactionType[];
  series: readonly DocumentSeries[];
  /** The ids of the items that the chosen supplier sold before. */
  bought: readonly string[] | undefined;
}

/** How the bill is taxed. Without an account, the bill itself tells it. */
export function photoBillTax(
  party: BillParty | null,
  header: BillReadHeader | null,
  companyState: string,
): BillTax {
  if (party) return billTaxFor(party, companyState);
  const gstin = cleanGstin(header?.supplierGstin ?? '');
  const tax = billTaxFor({ gstin, state_code: gstin.slice(0, 2) }, companyState);
  // Whoever charges GST has a GSTIN, even where the photo doesn't show it.
  const { cgst = 0, sgst = 0, igst = 0 } = header?.read?.result.totals ?? {};
  return { ...tax, hasGstin: tax.hasGstin || cgst + sgst + igst > 0 };
}

export function defaultPhotoBillFields(header: BillReadHeader): PhotoBillFields {
  const today = workingDate();
  return {
    transaction_type: '',
    document_series: '',
    invoice_number: header.invoiceNumber,
    invoice_date: header.invoiceDate || today,
    posting_date: today,
    due_date: today,
    payment_mode: 'credit',
  };
}

/**
 * The bill with another supplier, who may be taxed in another way; what the lines come to stays as the bill prints it.
 */
export function withParty(
  bill: PhotoBillState,
  party: BillParty | null,
  companyState: string,
): PhotoBillState {
  const before = photoBillTax(bill.party, bill.header, companyState);
  const tax = photoBillTax(party, bill.header, companyState);
  if (tax.hasGstin === before.hasGstin && tax.isIgst === before.isIgst) return { ...bill, party };
  const taxed = <Entry extends { line: BillLine | null }>(entry: Entry): Entry => {
    return entry.line ? { ...entry, line: withSameWorth(entry.line, before, tax) } : entry;
  };
  return { ...bill, party, lines: bill.lines.map(taxed), charges: bill.charges.map(taxed) };
}

/** The bill after every step that needs nobody's choice; the very same bill when there is none. */
export function settledPhotoBill(before: PhotoBillState, books: PhotoBillBooks): PhotoBillState {
  let bill = before;
  if (bill.qr && !bill.header) bill = { ...bill, header: headerFromQr(bill.qr), party: null };
  if (bill.answered) bill = withAnswer(bill, bill.answered, books);
  if (bill.header && !bill.fields) bill = { ...bill, fields: defaultPhotoBillFields(bill.header) };
  return withBought(withObviousBooks(withRoundOff(withOwnSupplier(bill, books), books), books), books);
}

/**
 * The bill with its round-off: lines whose items were chosen, or changed, may have left it some paise off its printed
 * total.
 */
function withRoundOff(bill: PhotoBillState, { items, companyState }: PhotoBillBooks): PhotoBillState {
  const { read, header, party } = bill;
  if (!read || !header || !items) return bill;
  const tax = photoBillTax(party, header, companyState);
  const charges = withPrintedTotal(bill, printedNet(header, read), items, tax);
  return charges === bill.charges ? bill : { ...bill, charges };
}

function printedNet(header: BillReadHeader, { result }: BillReadAnswer): number {
  return (header.source === 'qr' && header.qr.total) || result.totals.net;
}

function withAnswer(bill: PhotoBillState, answer: BillReadAnswer, books: PhotoBillBooks): PhotoBillState {
  const { items, gstRates, parties, companyState } = books;
  if (!items || !gstRates || !parties) return bill;
  const header = headerFromRead(answer, bill.qr);
  const gstin = header.supplierGstin;
  const isSame = bill.header?.supplierGstin === gstin;
  const party = (isSame && bill.party) || partyByGstin(parties, gstin);
  const fields = isSame && bill.fields ? filledFields(bill.fields, header) : defaultPhotoBillFields(header);
  const tax = photoBillTax(party, header, companyState);
  const billDate = fields.invoice_date;
  const matched = matchBillRead(answer, items, tax, gstRates, billDate);
  const { lines } = matched;
  const charges = withPrintedTotal(matched, printedNet(header, answer), items, tax);
  const isKnown = party !== null && party.account_id === bill.party?.account_id;
  const bought = isKnown ? [...(books.bought ?? [])] : [];
  const taken = { header, lines, charges, party: party?.account_id ?? '', bought, tax, billDate };
  return {
    ...bill,
    answered: null,
    header,
    party,
    fields,
    read: answer,
    lines,
    charges,
    record: billReadRecord(taken),
  };
}

function filledFields(fields: PhotoBillFields, header: BillReadHeader): PhotoBillFields {
  return {
    ...fields,
    invoice_number: fields.invoice_number || header.invoiceNumber,
    invoice_date: fields.invoice_date || header.invoiceDate || workingDate(),
  };
}

function partyByGstin(parties: readonly PartyOption[], gstin: string): BillParty | null {
  const found = supplierByGstin(parties, gstin);
  return found ? partyFromAccount(found.account, found.address) : null;
}

function withOwnSupplier(bill: PhotoBillState, { parties, companyState }: PhotoBillBooks): PhotoBillState {
  const { header, party } = bill;
  if (!header || party || !parties) return bill;
  const found = partyByGstin(parties, header.supplierGstin);
  return found ? withParty(bill, found, companyState) : bill;
}

function withObviousBooks(bill: PhotoBillState, { types, series }: PhotoBillBooks): PhotoBillState {
  const { fields } = bill;
  if (!fields || !types.length || !series.length) return bill;
  const choice = obviousBooks(
    fields,
    { typeOptions: types, bookOptions: booksOfType(series, fields.transaction_type) },
    undefined,
  );
  const isSame =
    choice.transaction_type === fields.transaction_type && choice.document_series === fields.document_series;
  return isSame ? bill : { ...bill, fields: { ...fields, ...choice } };
}

/** The books of a type, without those of a multi-book sale, which belong to that alone. */
export function booksOfType(series: readonly DocumentSeries[], type: string): DocumentSeries[] {
  return series.filter(book => !book.multi_key && type !== '' && book.transaction_type === type);
}

function withBought(bill: PhotoBillState, { bought }: PhotoBillBooks): PhotoBillState {
  const { record } = bill;
  if (!record || !bought || bought.join() === record.bought.join()) return bill;
  return { ...bill, record: { ...record, bought: [...bought] } };
}
