import type { CategoryOutstandingRow } from '@zarvo/native-contract/books/reports/outstanding/category-outstanding';
import type { PartyGrouping } from '@zarvo/native-contract/books/reports/outstanding/outstanding-account';
import type { BooksDatabase } from '@zarvo/service/database';
import { CUSTOMER_TYPES } from '@zarvo/values/party-types';
import { accountMoves } from '../../figures/account-rows';
import { type AccountSums, accountSums } from '../../figures/account-sums';
import { rupees } from '../../figures/amounts';
import { categoryShares } from '../../figures/category-shares';
import { type Period, yearBounds } from '../../figures/year-bounds';
import { movedAccounts, type NamedAccount, namedAccounts, outstandingAccount } from './outstanding-accounts';

interface Choice {
  group_by: PartyGrouping;
  /** Ids joined by commas; empty for all. */
  category: string;
  include_zero: boolean;
}

/** The whole opening, and of the period only what belongs to these categories. */
export function categoryOutstanding(
  database: BooksDatabase,
  period: Period,
  choice: Choice,
): CategoryOutstandingRow[] {
  const customers = namedAccounts(database, CUSTOMER_TYPES);
  const sums = choice.category
    ? categorySums(database, period, customers, new Set(choice.category.split(',')))
    : accountSums(database, period);
  return movedAccounts(customers, sums, choice).map(({ account, debit, credit, ...balances }) => ({
    ...outstandingAccount(account, account[choice.group_by], balances),
    debits: rupees(debit),
    credits: rupees(credit),
  }));
}

function categorySums(
  database: BooksDatabase,
  period: Period,
  customers: readonly NamedAccount[],
  categories: ReadonlySet<string>,
): Map<string, AccountSums> {
  // A payment may settle a bill from before the period.
  const fromStart = { ...period, start: yearBounds(database).start };
  const ids = customers.map(customer => customer.account_id);
  const sums = new Map<string, AccountSums>();
  const moves = accountMoves(database, ids, fromStart);
  for (const [statement, shares] of categoryShares(database, moves, 'debit')) {
    const sum = { opening: statement.opening, debit: 0, credit: 0 };
    for (const row of statement.rows) {
      if (row.date < period.start) {
        sum.opening += row.debit - row.credit;
        continue;
      }
      const chosen = [...(shares.get(row) ?? [])].filter(([category]) => categories.has(category));
      for (const [, amount] of chosen) sum[row.debit ? 'debit' : 'credit'] += amount;
    }
    sums.set(statement.account, sum);
  }
  return sums;
}
