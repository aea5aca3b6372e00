import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { BANK_TYPES, CASH_TYPES } from '@zarvo/values/money-types';
import { accountsOfTypes } from './accounts-of-types';
import { cashOfVoucherRow } from './cash-parts';
import type { OwedSide } from './settle';

/** What of a party's posting went into a cash or bank account, or came out of it. */
export interface MoneyMove {
  paise: number;
  /** Empty for cash. */
  bank: string;
}

/** By account, and there by `postingKey`. */
export type MoneyMoves = ReadonlyMap<string, ReadonlyMap<string, MoneyMove>>;

export function postingKey({ entry, position }: { entry: number; position: number }): string {
  return `${entry} ${position}`;
}

const BANK = (moneySide: OwedSide) => `coalesce((SELECT min(account) FROM ledger
  WHERE entry = row.entry AND ${moneySide} > 0 AND account IN (${accountsOfTypes(...BANK_TYPES)})), '')`;

const isTyped = (row: string) =>
  `EXISTS (SELECT 1 FROM journal_master WHERE entry = ${row}.entry AND invoice IS NULL)`;

const moved = (side: OwedSide, moneySide: OwedSide) => `
  SELECT account, entry, position, ${cashOfVoucherRow(side, moneySide)}, ${BANK(moneySide)}
  FROM ledger row INDEXED BY ledger_by_account
  WHERE account IN paid_out AND ${side} > 0 AND ${isTyped('row')}`;

/**
 * All the money that moved between the shop and those of these parties that got some: a customer by a payment, a
 * supplier, who is asked for on the credit side, by giving some back. Most parties only ever paid what they owe, or were
 * paid it, and have none here.
 */
export function moneyMoves(database: BooksDatabase, accounts: readonly string[], side: OwedSide): MoneyMoves {
  const other = side === 'debit' ? 'credit' : 'debit';
  const found = tuples<[account: string, entry: number, position: number, paise: number, bank: string]>(
    database,
    `WITH cash AS MATERIALIZED (${accountsOfTypes(...CASH_TYPES, ...BANK_TYPES)}),
     paid_out AS MATERIALIZED (
       SELECT value FROM json_each(@accounts) party WHERE EXISTS (
         SELECT 1 FROM ledger paid INDEXED BY ledger_by_account
         WHERE account = party.value AND ${side} > 0 AND ${isTyped('paid')}
           AND EXISTS (SELECT 1 FROM ledger WHERE entry = paid.entry AND ${other} > 0 AND account IN cash)))
     ${moved(side, other)} UNION ALL ${moved(other, side)}`,
    { accounts: JSON.stringify(accounts) },
  );
  const moves = new Map<string, Map<string, MoneyMove>>();
  for (const [account, entry, position, paise, bank] of found) {
    if (!paise) continue;
    const own = moves.get(account) ?? new Map<string, MoneyMove>();
    moves.set(account, own.set(postingKey({ entry, position }), { paise, bank }));
  }
  return moves;
}
