import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import type { DocumentBook } from '../documents/document-book';
import { partyIsDebited } from '../schema/invoice-type';
import type { BillToSave, CheckedLine } from './check-bill';

type PaidBill = Pick<BillToSave, 'payment_mode' | 'settlement_account' | 'party'>;
/** What a bill under edit was posted to. */
type PostedBill = Pick<SavedInvoice, 'payment_mode' | 'debit_account' | 'credit_account'>;

/**
 * The two accounts between which a bill stands: the party's side, and the book's own. A bill that is saved again
 * stays where it was posted, whatever accounts its book has by now.
 */
export function billAccounts(
  book: DocumentBook,
  bill: PaidBill,
  posted?: PostedBill,
): { debit_account: string; credit_account: string; own_account: string } {
  const [partyColumn, ownColumn] = partyIsDebited(book.invoice_type)
    ? (['debit_account', 'credit_account'] as const)
    : (['credit_account', 'debit_account'] as const);
  const own_account = posted?.[ownColumn] || required(book.account, book, 'account to post to');
  const cash = posted?.payment_mode === 'cash' ? posted[partyColumn] : '';
  const party = partySide(book, bill, cash);
  return partyColumn === 'debit_account'
    ? { debit_account: party, credit_account: own_account, own_account }
    : { debit_account: own_account, credit_account: party, own_account };
}

function partySide(
  book: DocumentBook,
  { payment_mode, settlement_account, party }: PaidBill,
  postedCash: string,
): string {
  switch (payment_mode) {
    case 'credit':
      return party.account_id;
    case 'cash':
      return postedCash || required(book.cash_account, book, 'cash account');
    default:
      return settlement_account;
  }
}

/** Saved lines, too, stay on the accounts that they were posted to, as long as they bill the same. */
export function withPostedAccounts(
  database: BooksDatabase,
  invoice: string,
  lines: readonly CheckedLine[],
): CheckedLine[] {
  const saved = tuples<[id: string, product: string, account: string | null]>(
    database,
    "SELECT id, coalesce(product_id, ''), account FROM invoice_items WHERE invoice = ?",
    invoice,
  );
  const posted = new Map(saved.map(([id, product, account]) => [`${id} ${product}`, account]));
  return lines.map(line => ({
    ...line,
    posting_account: posted.get(`${line.invoice_item_id} ${line.product_id}`) ?? line.posting_account,
  }));
}

function required(account: string | null, { description }: DocumentBook, what: string): string {
  if (account) return account;
  throw new Refusal(
    400,
    `The bill type "${description}" has no ${what} yet. Choose one in Bill Books & Series (8 C).`,
  );
}
