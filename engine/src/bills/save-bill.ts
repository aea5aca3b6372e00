/*
 * Turns a typed bill into stored rows, and brings stock and ledger in line with them. Creating and
 * updating share one path: lines are checked against the tax and type, storedBill shapes header
 * and rows, the invoice is written, and bookLines then books what hangs on the lines. An update
 * wraps further steps around that path, for batches and for returns that name the bill, and their
 * order matters.
 */
import { type BillTax, isBillType, isInwardType, isReturnType } from '@zarvo/bill-model/bill-line';
import { CASH_PARTY_NAME } from '@zarvo/bill-model/bill-payload';
import { billTaxFor } from '@zarvo/bill-model/bill-tax';
import { BILL_TYPES, type BillType, isPaidIntoAccount } from '@zarvo/native-contract/books/document-fields';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { Refusal } from '@zarvo/service/refusal';
import { companyValue } from '../company-value';
import { booksOfKey, type DocumentBook, findBook } from '../documents/document-book';
import { saveLines } from '../documents/invoice-lines';
import { batchesOf, removeUnusedBatches } from '../documents/item-batch';
import { beginEdit, bookInvoice, insertInvoice, updateInvoice } from '../documents/save-invoice';
import { readInvoice } from '../documents/saved-invoice';
import { invoiceTotals } from '../figures/invoice-totals';
import { bookDate, yearBounds } from '../figures/year-bounds';
import type { Change, Row } from '../writing/change';
import { billAccounts, withPostedAccounts } from './bill-accounts';
import { nameBilledGoods, placeBilledGoods } from './billed-goods';
import { type BillToSave, type CheckedLine, checkedLines, refuseStrays } from './check-bill';
import { correctBatches } from './correct-batches';
import { correctOriginal, correctReturnedBatches, namingLines } from './correct-original';
import { withBatch } from './line-batch';
import { type LineRow, lineRows } from './line-rows';
import { placeGoods } from './place-goods';
import { refuseWrongGoods, takeGoods } from './take-goods';

/**
 * The book decides the bill's type. Lines are checked, and strays from the book's categories
 * refused, before anything is stored.
 */
export function createBill(change: Change, book: DocumentBook, bill: BillToSave): string {
  const context = {
    type: billType(book),
    tax: billTaxFor(bill.party, companyValue(change.database, 'state_code')),
  };
  const lines = checkedLines(change.database, bill, context);
  refuseStrays(lines, book.categories, book.description);
  return insertBill(change, book, bill, context.tax, lines);
}

/** One list of lines becomes a bill in each book of the key that sells some of them; returns the new bills. */
export function createMultiBill(change: Change, key: string, bill: BillToSave): string[] {
  const books = booksOfKey(change.database, key);
  if (!books.length) return [];
  const tax = billTaxFor(bill.party, companyValue(change.database, 'state_code'));
  const lines = checkedLines(change.database, bill, { type: 'SIN', tax, multi: true });
  // The map keeps the order of the books, so the bills are made, and their ids returned, in that
  // order.
  const shares = new Map<DocumentBook, CheckedLine[]>(books.map(book => [book, []]));
  for (const [index, line] of lines.entries()) {
    // The first book that fits takes the line, and a book without categories fits every line. With
    // books for category A and for none, in this order, a line of A goes to the first and the rest
    // to the second; the other way round, the second would get nothing.
    const seller = books.find(
      ({ categories }) => !categories.length || categories.includes(line.category_id),
    );
    if (!seller) {
      // Thrown while lines are still being shared out, so no bill of the key has been inserted
      // yet.
      throw new Refusal(400, `Line ${index + 1} is not sold on ${key} bills: remove it before saving.`);
    }
    shares.get(seller)?.push(line);
  }
  return [...shares].flatMap(([book, share]) =>
    share.length ? insertBill(change, book, bill, tax, share) : [],
  );
}

/** Changes everything but the bill's type, book and number, and keeps it as it was among the changed bills. */
export function updateBill(change: Change, id: string, bill: BillToSave, now: Date): void {
  const { database } = change;
  const saved = beginEdit(change, id, BILL_TYPES, now);
  const book = findBook(database, saved.document_series, BILL_TYPES);
  const type = billType(book);
  const tax = billTaxFor(bill.party, companyValue(database, 'state_code'), saved.is_igst);
  const checked = checkedLines(database, bill, { type, tax, saved });
  refuseStrays(checked, book.categories, book.description, saved);
  // Corrected before the lines are stored again, so that goods sold of a mistyped batch follow the
  // correction.
  const isCorrected = type === 'PIN' && correctBatches(change, saved, checked);
  const lines = withPostedAccounts(database, id, checked);

  // Remembers the batches the bill holds now; once its lines are replaced, they could no longer be
  // found through it.
  const before = batchesOf(database, id);
  // Without this, storedBill would fall back to the book's channel and the bill would lose its
  // own.
  const channel = { trade_channel: bill.trade_channel ?? saved.trade_channel };
  const accounts = billAccounts(book, bill, saved);
  const stored = storedBill(change, book, { ...bill, ...channel }, tax, lines, accounts);
  const number = partyNumber(type, bill);
  const { invoice_date } = bill;
  // Gathered while the bill still stands under its old number. A return has no returns of its own,
  // so its list is empty.
  const naming = isReturnType(type) ? [] : namingLines(database, id);
  updateInvoice(change, saved, stored.parties, stored.header, number);
  // For types numbered here partyNumber gives an empty string, and the saved number stands.
  correctOriginal(change, naming, saved, { invoice_number: number || saved.invoice_number, invoice_date });
  // After a batch correction the copy read at the start is out of date, so the lines are compared
  // with a fresh one.
  bookLines(change, id, stored, isCorrected ? readInvoice(database, id) : saved);
  // Follows bookLines, because the returns take over the batches that the bill's lines have now.
  correctReturnedBatches(change, naming, saved);
  // Comes last: until the bill and its returns have moved on, an old batch may still be in use.
  removeUnusedBatches(change, before);
}

function insertBill(
  change: Change,
  book: DocumentBook,
  bill: BillToSave,
  tax: BillTax,
  lines: readonly CheckedLine[],
): string {
  const stored = storedBill(change, book, bill, tax, lines, billAccounts(book, bill));
  const number = partyNumber(billType(book), bill);
  const id = insertInvoice(change, book, stored.parties, stored.header, number);
  bookLines(change, id, stored);
  return id;
}

/**
 * Lines and rows run in parallel: the same index is the same line in both, and bookLines relies on
 * it.
 */
interface StoredBill {
  parties: Parameters<typeof insertInvoice>[2];
  header: Row;
  lines: CheckedLine[];
  rows: LineRow[];
}

/**
 * Own_account goes into the line rows, the remaining accounts into the header.
 */
function storedBill(
  change: Change,
  book: DocumentBook,
  bill: BillToSave,
  tax: BillTax,
  checked: readonly CheckedLine[],
  { own_account, ...accounts }: ReturnType<typeof billAccounts>,
): StoredBill {
  // Batches are settled first, since the rows are built from the lines that come back.
  const lines = checked.map(line => withBatch(change, line));
  const rows = lineRows(change.database, book.invoice_type, tax, own_account, lines);
  const posting_date = isInwardType(book.invoice_type) ? bill.posting_date : '';
  const dated = { invoice_type: book.invoice_type, invoice_date: bill.invoice_date, posting_date };
  // A blank party name becomes the cash party's. The settlement account is kept just for payment
  // modes that go into an account, and empty broker and party accounts are stored as null. The
  // totals are added up from the rows, so header and lines agree.
  return {
    parties: {
      party: { ...bill.party, name: bill.party.name.trim() || CASH_PARTY_NAME },
      ship_to_party: bill.ship_to_party,
    },
    header: {
      date: bookDate(yearBounds(change.database), dated),
      invoice_date: bill.invoice_date,
      posting_date,
      due_date: bill.due_date,
      delivery_date: bill.delivery_date,
      payment_mode: bill.payment_mode,
      settlement_account: isPaidIntoAccount(bill.payment_mode) ? bill.settlement_account : null,
      broker_account: bill.broker_account || null,
      party_account: bill.party.account_id || null,
      ...accounts,
      self_details_id: bill.self_details_id,
      party_has_gstin: tax.hasGstin,
      is_igst: tax.isIgst,
      trade_channel: bill.trade_channel ?? book.trade_channel,
      transport: bill.transport,
      vehicle_number: bill.vehicle_number,
      ...invoiceTotals(rows),
    },
    lines,
    rows,
  };
}

/** Stores the lines, and brings money and goods in line with them. */
function bookLines(change: Change, invoice: string, { lines, rows }: StoredBill, saved?: SavedInvoice): void {
  // Empty for a new bill, which makes each of its lines count as new.
  const known = new Map(saved?.items.map(item => [item.id, item]));
  const ids = saveLines(change, invoice, rows);
  for (const [index, id] of ids.entries()) {
    const line = lines[index];
    if (!line) continue;
    // A new line has taken none before.
    if (known.has(id) || line.goods_allocations.length) takeGoods(change, id, line.goods_allocations);
    placeGoods(change, id, line, known.get(id));
  }
  // Waits until all lines have taken their goods, as the check adds up what was taken from an
  // entry: two lines of 6 from an entry of 10 make 12 and are refused, though either would pass
  // alone.
  refuseWrongGoods(change, invoice);
  bookInvoice(change, invoice);
  nameBilledGoods(change, invoice, saved);
  // A godown chosen by hand is applied after the booking; lines without a choice are left as they
  // were placed.
  for (const [index, id] of ids.entries()) {
    const { godown_chosen, stock_location } = lines[index] ?? {};
    if (godown_chosen && stock_location !== undefined) placeBilledGoods(change, id, stock_location);
  }
}

/** Sales and purchase returns are numbered here; the others carry the number on the party's paper. */
function partyNumber(type: BillType, { invoice_number }: BillToSave): string {
  return isInwardType(type) ? invoice_number.trim() : '';
}

/**
 * Narrows the book's type to a bill's, and refuses books of other documents.
 */
function billType({ invoice_type }: DocumentBook): BillType {
  if (isBillType(invoice_type)) return invoice_type;
  throw new Refusal(400, 'Choose the bill type and bill book.');
}
