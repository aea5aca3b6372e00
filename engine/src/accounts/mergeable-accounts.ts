/*
 * Reads the two accounts of a planned merge and refuses a pair that can't become one. The ids go
 * in as a pair and come back as the same pair with name, type and signed amounts, ready to be
 * added up.
 */
import { type BooksDatabase, row } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { PARTY_TYPES } from '@zarvo/values/party-types';

/** Amounts in paise, above zero in debit. */
export interface MergeableAccount {
  id: string;
  name: string;
  type: string;
  opening: number;
  /**
   * The opening plus all debits less all credits: 5,000 in credit with 8,000 debited since gives
   * 3,000.
   */
  balance: number;
}

/**
 * Holds ids unless told otherwise, and the loaded accounts once they are checked.
 */
export interface AccountPair<Account = string> {
  remove: Account;
  keep: Account;
}

const ACCOUNT = `
  SELECT id, name, type, opening, opening + moved AS balance FROM (
    SELECT account.id, display_name AS name, account_types.name AS type,
      iif(opening_balance_type = 'debit', opening_balance, -opening_balance) AS opening,
      (SELECT coalesce(sum(debit) - sum(credit), 0) FROM ledger_months sums WHERE sums.account = account.id) AS moved
    FROM accounts_master account JOIN account_types ON account_types.id = account_type
    WHERE account.id = ?)`;

/** The two accounts of a merge, if they may become one. */
export function mergeableAccounts(
  database: BooksDatabase,
  { remove, keep }: AccountPair,
): AccountPair<MergeableAccount> {
  // Checked first, because an account would pass the comparison of types with itself.
  if (remove === keep) throw new Refusal(400, 'Choose two different accounts.');
  const pair = { remove: findAccount(database, remove), keep: findAccount(database, keep) };
  // A supplier may go into a customer, but a bank account not into cash, nor a party into either.
  const areParties = PARTY_TYPES.includes(pair.remove.type) && PARTY_TYPES.includes(pair.keep.type);
  if (!areParties && pair.remove.type !== pair.keep.type) {
    throw new Refusal(
      400,
      'Two parties merge whatever their types; any other account merges only into an account of its own type.',
    );
  }
  return pair;
}

function findAccount(database: BooksDatabase, id: string): MergeableAccount {
  const account = row<MergeableAccount>(database, ACCOUNT, id);
  if (!account) throw new Refusal(404, 'This account was deleted or merged meanwhile. Choose another.');
  return account;
}
