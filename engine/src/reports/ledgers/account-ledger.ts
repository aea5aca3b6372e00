/*
 * Lists one account's postings for a period between an opening and a closing row, in the form of
 * the ledger contract. The balances come ready from the statement, so leaving out rows here
 * changes no running total.
 */
import type { AccountLedgerEntry } from '@zarvo/native-contract/books/reports/ledgers/account-ledger';
import type { BooksDatabase } from '@zarvo/service/database';
import { rupees } from '../../figures/amounts';
import type { Period } from '../../figures/year-bounds';
import { ledgerOf } from './ledger-entry';

export function accountLedger(
  database: BooksDatabase,
  period: Period,
  { account, include_zero_entries }: { account: string; include_zero_entries: boolean },
): AccountLedgerEntry[] {
  const { opening, rows, closing } = ledgerOf(database, account, period).statement;
  // Opening and closing are rows without an amount that only carry a balance. The running total
  // keeps its sign and has a credit flag besides.
  const carried = (type: 'OB' | 'CB', date: string, balance: number): AccountLedgerEntry => ({
    id: type,
    date,
    voucher_type: type,
    book_reference: '',
    voucher_reference: '',
    particulars: '',
    narration: '',
    amount: 0,
    is_credit: balance < 0,
    running_total: rupees(balance),
    running_balance_is_credit: balance < 0,
    account_balance_is_credit: closing < 0,
    invoice_id: '',
    cash_book_id: '',
  });
  // Both carried rows are there even when nothing was posted. A posting has its amount on one
  // side, so debit plus credit is that amount; `account_balance_is_credit` tells of the closing
  // and is the same on all rows.
  return [
    carried('OB', period.start, opening),
    ...rows
      .filter(row => include_zero_entries || row.debit || row.credit)
      // In one piece, as in the ledgers of many accounts: parts put together take several times as long.
      .map(row => ({
        id: row.id,
        date: row.date,
        voucher_type: row.document_type,
        book_reference: row.book_reference,
        voucher_reference: row.voucher_reference,
        particulars: row.particulars,
        narration: row.narration,
        amount: rupees(row.debit + row.credit),
        is_credit: row.credit > 0,
        running_total: rupees(row.balance),
        running_balance_is_credit: row.balance < 0,
        account_balance_is_credit: closing < 0,
        invoice_id: row.invoice ?? '',
        cash_book_id: row.invoice ? '' : row.id,
      })),
    carried('CB', period.end, closing),
  ];
}
