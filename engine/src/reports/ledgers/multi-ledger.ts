import type { MultiLedger } from '@zarvo/native-contract/books/reports/ledgers/multi-ledger';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { compareText } from '@zarvo/values/text-order';
import { accountRows } from '../../figures/account-rows';
import type { Period } from '../../figures/year-bounds';
import { balancedEntry, ledgerTotals } from './ledger-entry';

/** Accounts that are no longer there are left out. */
export function multiLedger(
  database: BooksDatabase,
  period: Period,
  accounts: readonly string[],
): MultiLedger {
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
    entries: statements.flatMap(({ rows }) =>
      rows.map(row => ({
        account_id: row.account,
        voucher_number: row.book_reference,
        ...balancedEntry(row),
      })),
    ),
  };
}
