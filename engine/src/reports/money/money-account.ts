import type { MoneyAccount } from '@zarvo/native-contract/books/reports/money/money-book-line';
import { type BooksDatabase, row, tuples } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { compareText } from '@zarvo/values/text-order';
import { openingBalances } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';

type MoneyType = 'Cash' | 'Bank';

interface NamedAccount {
  id: string;
  name: string;
}

/** By name. */
export function moneyAccounts(database: BooksDatabase, type: MoneyType): NamedAccount[] {
  return tuples<[id: string, name: string]>(
    database,
    `SELECT accounts_master.id, display_name FROM accounts_master
     JOIN account_types ON account_types.id = account_type WHERE account_types.name = ?`,
    type,
  )
    .map(([id, name]) => ({ id, name }))
    .sort((a, b) => compareText(a.name, b.name));
}

/** The asked account, or else the first of its type. */
export function moneyAccount(database: BooksDatabase, type: MoneyType, asked = ''): NamedAccount {
  if (!asked) {
    const [first] = moneyAccounts(database, type);
    if (first) return first;
    throw new Refusal(404, `These books have no ${type.toLowerCase()} account.`);
  }
  const found = row<NamedAccount>(
    database,
    'SELECT id, display_name AS name FROM accounts_master WHERE id = ?',
    asked,
  );
  if (!found) throw new Refusal(404, 'This account was deleted or merged meanwhile. Choose another.');
  return found;
}

/** What the accounts held together before the day, in paise. */
export function openingOf(database: BooksDatabase, accounts: readonly NamedAccount[], day: string): number {
  const ids = accounts.map(({ id }) => id);
  return [...openingBalances(database, ids, day).values()].reduce((sum, opening) => sum + opening, 0);
}

/** How the answer of a book names its account. */
export function bookOf({ id, name }: NamedAccount, opening: number): MoneyAccount {
  return {
    account_id: id,
    account_name: name,
    opening_balance: rupees(Math.abs(opening)),
    opening_balance_is_credit: opening < 0,
  };
}
