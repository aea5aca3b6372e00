/*
 * Lists the customer accounts with their representative, area, balances and the period's debits
 * and credits. The accounts pass from namedAccounts through movedAccounts, and outstandingAccount
 * shapes the part of the row that holds the balances.
 */
import type { RepresentativeOutstandingRow } from '@zarvo/native-contract/books/reports/outstanding/representative-outstanding';
import type { BooksDatabase } from '@zarvo/service/database';
import { CUSTOMER_TYPES } from '@zarvo/values/party-types';
import { accountSums } from '../../figures/account-sums';
import { rupees } from '../../figures/amounts';
import type { Period } from '../../figures/year-bounds';
import { movedAccounts, namedAccounts, outstandingAccount } from './outstanding-accounts';

export function representativeOutstanding(
  database: BooksDatabase,
  period: Period,
  choice: { include_zero: boolean },
): RepresentativeOutstandingRow[] {
  const customers = namedAccounts(database, CUSTOMER_TYPES);
  // Debit and credit are split off because they go out in rupees under other names; what remains,
  // opening and closing among it, is handed to outstandingAccount.
  return movedAccounts(customers, accountSums(database, period), choice).map(
    ({ account, debit, credit, ...balances }) => ({
      ...outstandingAccount(account, account.representative, balances),
      area: account.area,
      debits: rupees(debit),
      credits: rupees(credit),
    }),
  );
}
