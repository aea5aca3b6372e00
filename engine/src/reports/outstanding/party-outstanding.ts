/*
 * Lists the customer or supplier accounts with their opening balance, the period's debits and
 * credits, and their closing balance. The party kind picks the account types, namedAccounts finds
 * the accounts, and movedAccounts joins them with the period's sums.
 */
import type { PartyOutstandingRow } from '@zarvo/native-contract/books/reports/outstanding/party-outstanding';
import type { BooksDatabase } from '@zarvo/service/database';
import { CUSTOMER_TYPES, SUPPLIER_TYPES } from '@zarvo/values/party-types';
import { accountSums } from '../../figures/account-sums';
import type { Period } from '../../figures/year-bounds';
import { movedAccounts, namedAccounts } from './outstanding-accounts';

export function partyOutstanding(
  database: BooksDatabase,
  period: Period,
  choice: { party: 'customer' | 'supplier'; include_zero: boolean },
): PartyOutstandingRow[] {
  const parties = namedAccounts(database, choice.party === 'customer' ? CUSTOMER_TYPES : SUPPLIER_TYPES);
  // Balances carry their side in the sign, with credit below zero, and leave here as a size and a
  // flag: -250 becomes 250 with the flag true. Zero counts as debit.
  return movedAccounts(parties, accountSums(database, period), choice).map(
    ({ account, opening, debit, credit, closing }) => ({
      account_id: account.account_id,
      account_name: account.account_name,
      mobile: account.phone,
      account_type: account.account_type,
      city: account.area,
      opening_balance: Math.abs(opening),
      opening_balance_is_credit: opening < 0,
      total_debits: debit,
      total_credits: credit,
      closing_balance: Math.abs(closing),
      closing_balance_is_credit: closing < 0,
    }),
  );
}
