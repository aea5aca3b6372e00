/*
 * Gives the ledgers of several accounts for one period as a list of totals and one flat list of
 * entries. The names are read first, and the ids found with them decide whose postings are read,
 * so an unknown id never gets that far. Entries carry the id of their account, by which a reader
 * joins them to the totals.
 */
import type {
  MultiLedger,
  MultiLedgerEntry,
} from '@zarvo/native-contract/books/reports/ledgers/multi-ledger';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { compareText } from '@zarvo/values/text-order';
import { type AccountRow, accountRows } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import type { Period } from '../../figures/year-bounds';
import { ledgerTotals } from './ledger-entry';

/** Accounts that are no longer there are left out. */
export function multiLedger(
  database: BooksDatabase,
  period: Period,
  accounts: readonly string[],
): MultiLedger {
  // A map keeps the order in which it is filled, so the ids are asked for in the order of the
  // names. An id given twice is found once.
  const names = new Map(
    tuples<[id: string, name: string]>(
      database,
      'SELECT id, display_name FROM accounts_master WHERE id IN (SELECT value FROM json_each(?))',
      JSON.stringify(accounts),
    ).sort(([, a], [, b]) => compareText(a, b)),
  );
  const statements = accountRows(database, [...names.keys()], period);
  return {
    accounts: statements.map(statement => ledgerTotals(names.get(statement.account) ?? '', statement)),
    entries: statements.flatMap(({ rows }) => rows.map(multiEntry)),
  };
}

/** Written out in one piece: put together from parts, 100,000 of them take ten times as long. */
function multiEntry(row: AccountRow): MultiLedgerEntry {
  // The fields follow the same rules as `ledgerEntry` and `withBalance`; a change to those has to
  // be made here as well.
  return {
    account_id: row.account,
    date: row.date,
    voucher_type: row.document_type,
    voucher_number: row.book_reference,
    voucher_reference: row.voucher_reference,
    particulars: row.particulars,
    narration: row.narration,
    debit: rupees(row.debit),
    credit: rupees(row.credit),
    running_balance: rupees(Math.abs(row.balance)),
    running_balance_is_credit: row.balance < 0,
    invoice_id: row.invoice ?? '',
    cash_book_id: row.invoice ? '' : row.id,
  };
}
