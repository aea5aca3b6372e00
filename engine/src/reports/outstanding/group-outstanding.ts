/*
 * Lists accounts of all types, not just parties, with opening and closing for a period under their
 * account group, or under '* General' if they have none. Accounts without opening and movement
 * appear only with include_zero.
 */
import type { OutstandingAccount } from '@zarvo/native-contract/books/reports/outstanding/outstanding-account';
import type { BooksDatabase } from '@zarvo/service/database';
import { accountSums } from '../../figures/account-sums';
import type { Period } from '../../figures/year-bounds';
import { movedAccounts, namedAccounts, outstandingAccount } from './outstanding-accounts';

export function groupOutstanding(
  database: BooksDatabase,
  period: Period,
  choice: { include_zero: boolean },
): OutstandingAccount[] {
  return movedAccounts(namedAccounts(database), accountSums(database, period), choice).map(
    ({ account, ...balances }) =>
      outstandingAccount(account, account.account_group.trim() || '* General', balances),
  );
}
