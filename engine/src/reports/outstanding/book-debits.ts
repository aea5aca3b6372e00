/*
 * Splits the balances on one side into what is older than a number of days and the rest. Accounts
 * are picked by party type or by the group of trade debtors, and agedAccounts finds their unpaid
 * parts from the start of the year to the given day.
 */
import type { BookDebitsRow } from '@zarvo/native-contract/books/reports/outstanding/book-debits';
import type { BooksDatabase } from '@zarvo/service/database';
import { PARTY_TYPES } from '@zarvo/values/party-types';
import { rupees } from '../../figures/amounts';
import type { OwedSide } from '../../figures/settle';
import { yearBounds } from '../../figures/year-bounds';
import { agedAccounts } from './aged-accounts';
import { isTradeDebtor, namedAccounts, outstandingAccount } from './outstanding-accounts';

interface Choice {
  days: number;
  balance: OwedSide;
  group_by: 'type' | 'account-group';
}

/** The balances on one side as on a day, by the age of what they are made of. */
export function bookDebits(
  database: BooksDatabase,
  end: string,
  { days, balance, group_by }: Choice,
): BookDebitsRow[] {
  const period = { start: yearBounds(database).start, end };
  const listed =
    group_by === 'type'
      ? namedAccounts(database, PARTY_TYPES)
      : namedAccounts(database).filter(isTradeDebtor);
  const accounts = new Map(listed.map(account => [account.account_id, account]));
  return agedAccounts(database, [...accounts.keys()], balance, period).flatMap(({ statement, unpaid }) => {
    const { closing, rows } = statement;
    const account = accounts.get(statement.account);
    if (!account) return [];
    // An age equal to days is not yet above: with 30 days, 70 at age 31 and 40 at age 30 give 70
    // above. What is below is the rest of the closing, 110 - 70 = 40, so both add up to it.
    const above = unpaid.filter(({ age }) => age > days).reduce((sum, { amount }) => sum + amount, 0);
    return {
      ...outstandingAccount(account, '', statement),
      last_date: rows.at(-1)?.date ?? '',
      below: rupees(Math.abs(closing) - above),
      above: rupees(above),
    };
  });
}
