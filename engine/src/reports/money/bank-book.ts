import type { BankBook, BankBookEntry } from '@zarvo/native-contract/books/reports/money/bank-book';
import type { BooksDatabase } from '@zarvo/service/database';
import { type AccountRow, accountRows, documentName, type LedgerEntry } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import type { Period } from '../../figures/year-bounds';
import { bookOf, moneyAccount } from './money-account';

/** Its lines can be held beside the bank's own statement: one for each amount that the account moved by. */
export function bankBook(database: BooksDatabase, period: Period, asked?: string): BankBook {
  const account = moneyAccount(database, 'Bank', asked);
  // The cheque has a field of its own here, and needs no name beside it.
  const narrationOf = (row: LedgerEntry) => row.narration || (row.cheque_number ? '' : documentName(row));
  const [statement] = accountRows(database, [account.id], period, { narrationOf });
  const { opening, rows } = statement ?? { opening: 0, rows: [] };
  return {
    ...bookOf(account, opening),
    entries: rows.filter(({ debit, credit }) => debit || credit).map(bankBookEntry),
  };
}

function bankBookEntry(row: AccountRow): BankBookEntry {
  return {
    date: row.date,
    voucher_number: row.book_reference,
    voucher_type: row.document_type,
    particulars: row.particulars,
    narration: row.narration,
    cheque_number: row.cheque_number,
    cheque_date: row.cheque_date,
    deposit: rupees(row.debit),
    withdrawal: rupees(row.credit),
    voucher_id: row.invoice ? '' : row.voucher,
    invoice_id: row.invoice ?? '',
  };
}
