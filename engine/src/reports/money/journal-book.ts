/*
 * Writes the rows of all journal vouchers in the period, one for each ledger row, with amounts in
 * rupees. The field list and the joins are handed to writtenDays, which gives the pieces that go
 * between the braces.
 */
import type { JournalBookRow } from '@zarvo/native-contract/books/reports/money/journal-book';
import type { BooksDatabase } from '@zarvo/service/database';
import { LEDGER_ENTRY } from '../../figures/account-rows';
import { type JsonPart, writtenDays } from '../../figures/written-json';
import type { Period } from '../../figures/year-bounds';
import { moneyBookFields } from './book-fields';

/**
 * The voucher number is not taken from here: ROWS admits no voucher with an invoice, so the plain
 * reference does without that check.
 */
const { date, account_name, account_id, narration, voucher_id } = moneyBookFields;

const FIELDS: Record<keyof JournalBookRow, string> = {
  date,
  voucher_number: LEDGER_ENTRY.book_reference,
  account_name,
  account_id,
  narration,
  subaccount_name: 'row.subaccount_name',
  credit: 'row.credit / 100.0',
  debit: 'row.debit / 100.0',
  voucher_id,
};

/**
 * Starts from the vouchers of the period, and CROSS JOIN holds SQLite to that order.
 */
const ROWS = `
  journal_master voucher INDEXED BY vouchers_by_date
  CROSS JOIN ledger row ON row.entry = voucher.entry
  CROSS JOIN accounts_master account ON account.id = row.account
  WHERE voucher.date BETWEEN @start AND @end AND voucher_type = 'JV' AND invoice IS NULL`;

export function journalBook(database: BooksDatabase, period: Period): JsonPart[] {
  return ['{"rows":', ...writtenDays(database, 'voucher.date', FIELDS, ROWS, { ...period }), '}'];
}
