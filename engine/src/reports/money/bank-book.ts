import type { BankBookEntry } from '@zarvo/native-contract/books/reports/money/bank-book';
import type { BooksDatabase } from '@zarvo/service/database';
import { LEDGER_ENTRY } from '../../figures/account-rows';
import { otherSide } from '../../figures/other-side';
import type { JsonPart } from '../../figures/written-json';
import type { Period } from '../../figures/year-bounds';
import { moneyBookFields } from './book-fields';
import { bookOf, moneyAccount, openingOf } from './money-account';

const { date, voucher_type, narration, voucher_id, invoice_id } = moneyBookFields;

const FIELDS: Record<keyof BankBookEntry, string> = {
  date,
  voucher_number: LEDGER_ENTRY.book_reference,
  voucher_type,
  particulars: 'account.display_name',
  narration,
  cheque_number: 'voucher.cheque_number',
  cheque_date: 'voucher.cheque_date',
  deposit: 'row.credit / 100.0',
  withdrawal: 'row.debit / 100.0',
  voucher_id,
  invoice_id,
};

/** A `BankBook`. */
export function bankBook(database: BooksDatabase, period: Period, asked?: string): JsonPart[] {
  const account = moneyAccount(database, 'Bank', asked);
  const head = bookOf(account, openingOf(database, [account], period.start));
  const { lines } = otherSide(database, account.id, period, FIELDS);
  return [`${JSON.stringify(head).slice(0, -1)},"entries":`, ...lines, '}'];
}
