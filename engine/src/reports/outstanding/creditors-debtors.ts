/*
 * Lists parties and unsecured lenders with their balance as on a day. The sums run from the start
 * of the year, and the sign of the closing decides between the debit and the credit column.
 */
import type { CreditorDebtorRow } from '@zarvo/native-contract/books/reports/outstanding/creditors-debtors';
import type { BooksDatabase } from '@zarvo/service/database';
import { PARTY_TYPES } from '@zarvo/values/party-types';
import { accountSums } from '../../figures/account-sums';
import { rupees } from '../../figures/amounts';
import { yearBounds } from '../../figures/year-bounds';
import { movedAccounts, type NamedAccount, namedAccounts } from './outstanding-accounts';

export function creditorsDebtors(
  database: BooksDatabase,
  choice: { as_on_date: string; include_zero: boolean },
): CreditorDebtorRow[] {
  const period = { start: yearBounds(database).start, end: choice.as_on_date };
  const accounts = namedAccounts(database).filter(isListed);
  // At most one column is above zero: a closing of -90000 paise gives 0 debit and 900 credit.
  return movedAccounts(accounts, accountSums(database, period), choice).map(({ account, closing }) => ({
    account_id: account.account_id,
    account_name: account.account_name,
    mobile: account.phone,
    account_type: account.account_type,
    account_group: account.account_group,
    debit_balance: rupees(Math.max(0, closing)),
    credit_balance: rupees(Math.max(0, -closing)),
  }));
}

/** Who lends without security may be an account of any type. */
function isListed({ account_type, account_group }: NamedAccount): boolean {
  // Case and leading spaces do not matter, and the beginning of the word is enough.
  return PARTY_TYPES.includes(account_type) || /^\s*unsec/i.test(account_group);
}
