/*
 * Lists customers with opening, movement and closing for a period, either in full or for chosen
 * categories. Without a category the sums come straight from accountSums; with one, categorySums
 * builds them in the same shape from the shares that ledger rows have in each category. Either way
 * movedAccounts works out the closing and leaves out accounts without figures.
 */
import type { CategoryOutstandingRow } from '@zarvo/native-contract/books/reports/outstanding/category-outstanding';
import type { PartyGrouping } from '@zarvo/native-contract/books/reports/outstanding/outstanding-account';
import type { BooksDatabase } from '@zarvo/service/database';
import { CUSTOMER_TYPES } from '@zarvo/values/party-types';
import { accountMoves } from '../../figures/account-rows';
import { type AccountSums, accountSums } from '../../figures/account-sums';
import { rupees } from '../../figures/amounts';
import { categoryShares, type Shares } from '../../figures/category-shares';
import type { Period } from '../../figures/year-bounds';
import { movedAccounts, type NamedAccount, namedAccounts, outstandingAccount } from './outstanding-accounts';

interface Choice {
  group_by: PartyGrouping;
  /** Ids joined by commas; empty for all. */
  category: string;
  include_zero: boolean;
}

/** The whole opening with all that settles it, and else of the period only what belongs to these categories. */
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
  const ids = customers.map(customer => customer.account_id);
  const sums = new Map<string, AccountSums>();
  const divided = categoryShares(database, accountMoves(database, ids, period), 'debit');
  for (const { statement, shares, settledOpening } of divided) {
    const { account, opening, rows } = statement;
    // The opening is not divided: 50 brought forward shows in full under each category asked for,
    // even one of which the customer bought nothing. That is why what settled it has to be counted
    // in full as well, or the same debt would stay open under the other categories.
    const sum = { opening, debit: 0, credit: 0 };
    for (const row of rows) {
      // A row takes part with the amount of its chosen categories, so one without such a share
      // adds nothing.
      sum[row.debit ? 'debit' : 'credit'] += amountOf(shares.get(row), category => categories.has(category));
    }
    // What was bought for other categories may have been paid from it, too.
    sum[opening < 0 ? 'debit' : 'credit'] += amountOf(settledOpening, category => !categories.has(category));
    sums.set(account, sum);
  }
  return sums;
}

/**
 * Missing shares count as 0.
 */
function amountOf(shares: Shares | undefined, isChosen: (category: string) => boolean): number {
  let sum = 0;
  for (const [category, amount] of shares ?? []) if (isChosen(category)) sum += amount;
  return sum;
}
