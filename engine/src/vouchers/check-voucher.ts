/*
 * Decides whether a typed voucher may be saved, before anything is written. `checkedRows` judges
 * the voucher by itself and gives back its filled rows, while the other two exported functions
 * compare it with the accounts and series in the database. Each throws a `Refusal` at the first
 * problem it meets, so the caller can go on whenever they return. Creating and changing share
 * these checks; a change also passes the saved voucher, which loosens the rule on purposes.
 */
import { isNoteType } from '@zarvo/bill-model/document-types';
import { splitNoteLines } from '@zarvo/bill-model/financial-note';
import { isBlankVoucherRow } from '@zarvo/bill-model/voucher';
import { checkNote, type FieldProblem, validateVoucher } from '@zarvo/bill-model/voucher-checks';
import type {
  AccountingVoucher,
  AccountingVoucherBody,
  JournalEntry,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { type BooksDatabase, row, value } from '@zarvo/service/database';
import { Refusal, wrongField } from '@zarvo/service/refusal';

/** The filled rows of a voucher; refuses it for the page's reasons, in its words. */
export function checkedRows(
  voucher: AccountingVoucherBody,
  saved?: Pick<AccountingVoucher, 'adjustment_type'>,
): JournalEntry[] {
  const rows = voucher.journal_entries;
  // The note's own rules come second, once the general ones have found nothing.
  const problem = validateVoucher(voucher, rows, saved !== undefined) ?? noteProblem(voucher);
  if (problem) throw new Refusal(400, problem.message, undefined, { [problem.field]: problem });
  refuseForeignPurpose(voucher, saved?.adjustment_type);
  return rows.filter(row => !isBlankVoucherRow(row));
}

function noteProblem(voucher: AccountingVoucherBody): FieldProblem | null {
  const { transaction_type, adjustment_type = '', journal_entries } = voucher;
  // Other purposes get no verdict here; `refuseForeignPurpose` deals with them after this.
  if (transaction_type !== 'JV' || !isNoteType(adjustment_type)) return null;
  const rows = journal_entries.filter(row => !isBlankVoucherRow(row));
  if (rows.length !== 2) {
    return { message: 'A note is between one party and one note account.', field: 'note-account' };
  }
  return checkNote(adjustment_type, splitNoteLines(adjustment_type, rows), {
    date: voucher.transaction_date,
    partyNumber: voucher.external_reference ?? '',
    partyDate: voucher.external_reference_date ?? '',
  });
}

/** Other purposes belong to what bills post; a voucher that was recorded with one keeps it. */
function refuseForeignPurpose(
  { transaction_type, adjustment_type = '' }: AccountingVoucherBody,
  saved = '',
): void {
  // A new voucher has no saved purpose, so it passes only with none or as a note on a journal. A
  // changed one may also keep the purpose it had, but not take on another of the foreign ones.
  const isNote = transaction_type === 'JV' && isNoteType(adjustment_type);
  if (!adjustment_type || isNote || adjustment_type === saved) return;
  throw new Refusal(400, 'Only a journal can be a credit or debit note, and only a bill makes its posting.');
}

/** An account may be merged or deleted while a voucher is typed that names it. */
export function refuseGoneAccounts(
  database: BooksDatabase,
  { cash_bank_account, journal_entries }: AccountingVoucherBody,
): void {
  // The rows are counted with the blank ones among them, so that the field is that of the row as
  // sent: where row 0 is blank and row 1 names a gone account, the problem goes to
  // `entry-account-1` and speaks of entry 2.
  const named = [
    { account: cash_bank_account, field: 'hoaAccount', what: 'The cash or bank account' },
    ...journal_entries.map(({ account }, index) => ({
      account,
      field: `entry-account-${index}`,
      what: `Entry ${index + 1}: this account`,
    })),
  ];
  for (const { account, field, what } of named) {
    // An empty account is passed over: this looks only for accounts that are named but gone.
    if (!account || value(database, 'SELECT 1 FROM accounts_master WHERE id = ?', account)) continue;
    throw wrongField(field, `${what} is not in the books any more. Choose another.`);
  }
}

/** The series has to be one of a voucher book for this type, and of the chosen book. */
export function refuseOtherBook(database: BooksDatabase, voucher: AccountingVoucherBody): void {
  const { document_series, transaction_type, transaction_type_id } = voucher;
  const book = row<{ id: string; voucher_types: string }>(
    database,
    `SELECT book.id, book.voucher_types FROM document_series series
     JOIN accounting_transaction_types book ON book.id = series.accounting_transaction_type
     WHERE series.id = ?`,
    document_series,
  );
  // Without a chosen book, the book that owns the series is enough, as when a saved voucher is
  // changed.
  const isOfBook = !transaction_type_id || transaction_type_id === book?.id;
  // The types are stored as JSON text: a book with `["BR","BP"]` takes a BP and refuses a JV. A
  // series that isn't found gives no book and is refused too.
  if (book && isOfBook && JSON.parse(book.voucher_types).includes(transaction_type)) return;
  throw new Refusal(400, 'This series belongs to another kind of voucher. Choose another.');
}
