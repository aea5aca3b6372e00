/*
 * Writes the movements of one cash account as pieces of JSON, with the accounts on the other side
 * as the entries. Their total is set against the account's own debits less credits in the ledger,
 * and what is left between the two goes into the head as the reconciliation difference.
 */
import type { CashBookEntry } from '@zarvo/native-contract/books/reports/money/cash-book';
import { type BooksDatabase, value } from '@zarvo/service/database';
import { rupees } from '../../figures/amounts';
import { otherSide } from '../../figures/other-side';
import type { JsonPart } from '../../figures/written-json';
import type { Period } from '../../figures/year-bounds';
import { moneyBookFields } from './book-fields';
import { bookOf, moneyAccount, openingOf } from './money-account';

const FIELDS: Record<keyof CashBookEntry, string> = {
  ...moneyBookFields,
  cheque_number: 'voucher.cheque_number',
  cheque_date: 'voucher.cheque_date',
  receipt: 'row.receipt / 100.0',
  payment: 'row.payment / 100.0',
};

/** A `CashBook`. Read as one: a bill that is saved meanwhile would look like a difference from the ledger. */
export function cashBook(database: BooksDatabase, period: Period, asked?: string): JsonPart[] {
  return database.transaction(() => readCashBook(database, period, asked))();
}

function readCashBook(database: BooksDatabase, period: Period, asked?: string): JsonPart[] {
  const account = moneyAccount(database, 'Cash', asked);
  const { lines, moved } = otherSide(database, account.id, period, FIELDS);
  // Zero for a period without entries, where a bare sum would be null. With INDEXED BY, SQLite
  // refuses the statement if that index is gone.
  const inLedger = value<number>(
    database,
    `SELECT coalesce(sum(debit - credit), 0) FROM ledger INDEXED BY ledger_by_account
     WHERE account = @account AND date BETWEEN @start AND @end`,
    { ...period, account: account.id },
  );
  const head = {
    ...bookOf(account, openingOf(database, [account], period.start)),
    reconciliation_difference: rupees(moved - (inLedger ?? 0)),
  };
  // The head loses its closing brace so that the entries can follow within the same object; the
  // last piece closes it.
  return [`${JSON.stringify(head).slice(0, -1)},"entries":`, ...lines, '}'];
}
