/*
 * Finds the cash or bank accounts that the money reports are about, and words their opening
 * balance. A report on one account goes through moneyAccount, which falls back on the first of
 * moneyAccounts; a report on all cash takes the whole list. openingOf gives signed paise, which
 * bookOf splits into an amount and a side.
 */
import type { MoneyAccount } from '@zarvo/native-contract/books/reports/money/money-book-line';
import { type BooksDatabase, row, tuples } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { BANK_TYPES, CASH_TYPES } from '@zarvo/values/money-types';
import { compareText } from '@zarvo/values/text-order';
import { openingBalances } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';

/**
 * The order within each list matters: moneyAccounts sorts by it before it looks at names.
 */
const MONEY_TYPES = { Cash: CASH_TYPES, Bank: BANK_TYPES };
type MoneyType = keyof typeof MONEY_TYPES;

interface NamedAccount {
  id: string;
  name: string;
}

/** By name, overdrafts last. */
export function moneyAccounts(database: BooksDatabase, type: MoneyType): NamedAccount[] {
  const types = MONEY_TYPES[type];
  // The types go in as one JSON parameter, so the statement stays the same however many there are.
  const found = tuples<[id: string, name: string, type: string]>(
    database,
    `SELECT accounts_master.id, display_name, account_types.name FROM accounts_master
     JOIN account_types ON account_types.id = account_type
     WHERE account_types.name IN (SELECT value FROM json_each(?))`,
    JSON.stringify(types),
  );
  return found
    .sort((a, b) => types.indexOf(a[2]) - types.indexOf(b[2]) || compareText(a[1], b[1]))
    .map(([id, name]) => ({ id, name }));
}

/** The asked account, or else the first of its type. */
export function moneyAccount(database: BooksDatabase, type: MoneyType, asked = ''): NamedAccount {
  // An empty text counts as no choice, just like a missing one.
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
  // Balances on opposite sides offset each other: 5000 and -2000 give 3000. No accounts give 0.
  const ids = accounts.map(({ id }) => id);
  return [...openingBalances(database, ids, day).values()].reduce((sum, opening) => sum + opening, 0);
}

/** How the answer of a book names its account. */
export function bookOf({ id, name }: NamedAccount, opening: number): MoneyAccount {
  // The amount loses its sign, and the flag keeps it: -1600 paise becomes 16 with the credit flag
  // set.
  return {
    account_id: id,
    account_name: name,
    opening_balance: rupees(Math.abs(opening)),
    opening_balance_is_credit: opening < 0,
  };
}
