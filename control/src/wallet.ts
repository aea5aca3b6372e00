/*
 * Keeps one wallet per owner as a row of entries, each holding the balance after it. Calls name a
 * store, which is first traced to its owner, so all stores of one owner share a balance. The
 * newest entry's balance is the current one, and therefore a new entry has to be worked out and
 * written in one step.
 */
import type { Wallet, WalletEntry } from '@zarvo/native-contract/control/wallet';
import { row, rows, run, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import type { Account } from './accounts';
import { type Control, inOneStep, timeText } from './control';
import { newId } from './secrets';

// A store pays from its owner's wallet. Amounts are whole paise.

const INDIAN_TIME_MS = 5.5 * 3_600_000;
const MAX_LISTED = 5000;

export function readWallet(control: Control, store: string, asker: Account): Wallet {
  const owner = readOwner(control, store);
  return {
    balance: readBalance(control, owner),
    mine: owner.id === asker.id,
    owner_email: owner.email,
    owner_name: owner.name,
  };
}

export function listWalletUsage(control: Control, store: string, asker: Account): WalletEntry[] {
  const owner = readOwner(control, store);
  // Others can read the balance through readWallet, which marks it as not theirs, but not the
  // entries.
  if (owner.id !== asker.id) {
    throw new Refusal(403, `Only the wallet's owner, ${owner.email}, sees its usage.`);
  }
  return rows<Omit<WalletEntry, 'credit'> & { credit: number }>(
    control.database,
    `SELECT id, at, store, request, amount, credit, balance FROM wallet_entries
       WHERE owner = ? ORDER BY number DESC LIMIT ?`,
    owner.id,
    MAX_LISTED,
  ).map(entry => ({ ...entry, credit: entry.credit === 1, at: indianTime(entry.at) }));
}

/** Enters a charge, or money added (`credit`), for one of the owner's stores. */
export function enterInWallet(
  control: Control,
  store: string,
  entry: Pick<WalletEntry, 'request' | 'amount' | 'credit'>,
): void {
  // Reading the balance and inserting belong together: an entry made in between would be missing
  // from the new balance.
  inOneStep(control, () => {
    const owner = readOwner(control, store);
    // The amount carries no sign; `credit` decides. From 10000 paise, a charge of 250 leaves 9750,
    // and a charge above the balance takes it below zero.
    const balance = readBalance(control, owner) + (entry.credit ? entry.amount : -entry.amount);
    run(
      control.database,
      `INSERT INTO wallet_entries (id, owner, at, store, request, amount, credit, balance)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
      newId(),
      owner.id,
      timeText(control),
      owner.gstin || store,
      entry.request,
      entry.amount,
      entry.credit ? 1 : 0,
      balance,
    );
  });
}

function readOwner(control: Control, store: string): Account & { gstin: string } {
  const owner = row<Account & { gstin: string }>(
    control.database,
    `SELECT a.id, a.email, a.name, s.gstin FROM stores s JOIN accounts a ON a.id = s.owner WHERE s.id = ?`,
    store,
  );
  if (!owner) throw new Error('The store is gone.');
  return owner;
}

/**
 * An owner without entries has a balance of 0.
 */
function readBalance(control: Control, owner: Account): number {
  return (
    value<number>(
      control.database,
      'SELECT balance FROM wallet_entries WHERE owner = ? ORDER BY number DESC LIMIT 1',
      owner.id,
    ) ?? 0
  );
}

/**
 * Shifts the instant by five and a half hours and then reads it as if it were UTC:
 * 2026-04-01T20:00:00.000Z becomes 2026-04-02 01:30:00.
 */
function indianTime(utc: string): string {
  return new Date(Date.parse(utc) + INDIAN_TIME_MS).toISOString().slice(0, 19).replace('T', ' ');
}
