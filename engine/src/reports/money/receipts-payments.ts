/*
 * Adds up, for each party, the cash it paid or was paid in the period, through all cash accounts
 * at once. The ids of those accounts go into the query as one JSON parameter, and cashParts
 * supplies the `part` rows that are summed. Sums are in paise until the answer is built.
 */
import type { CashOfAccount } from '@zarvo/native-contract/books/reports/money/receipts-payments';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { PARTY_TYPES } from '@zarvo/values/party-types';
import { accountsOfTypes } from '../../figures/accounts-of-types';
import { rupees } from '../../figures/amounts';
import { cashParts, MOVES_CASH } from '../../figures/cash-parts';
import type { Period } from '../../figures/year-bounds';
import { moneyAccounts } from './money-account';

/**
 * The direction is also the name of the column, written into the SQL itself, so it must stay one
 * of these two words. HAVING drops parties without cash in that direction.
 */
const cashOf = (part: 'receipt' | 'payment') => `${cashParts(MOVES_CASH)}
  SELECT account.id AS account_id, display_name AS account_name, sum(${part}) AS amount
  FROM part
  JOIN accounts_master account ON account.id = part.account
  WHERE account.id IN (${accountsOfTypes(...PARTY_TYPES)})
  GROUP BY account.id HAVING sum(${part}) > 0
  ORDER BY display_name COLLATE NOCASE, account.id`;

/** Through all cash accounts together. */
export function receiptsPayments(
  database: BooksDatabase,
  period: Period,
  direction: 'receipt' | 'payment',
): { cash_account_name: string; entries: CashOfAccount[] } {
  const accounts = moneyAccounts(database, 'Cash');
  const cash = JSON.stringify(accounts.map(({ id }) => id));
  const found = rows<CashOfAccount>(database, cashOf(direction), { ...period, cash });
  return {
    cash_account_name: accounts.map(({ name }) => name).join(', '),
    entries: found.map(entry => ({ ...entry, amount: rupees(entry.amount) })),
  };
}
