import type { Wallet, WalletEntry } from '@zarvo/native-contract/control/wallet';
import { row, rows, run, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { indianTime } from '@zarvo/values/indian-time';
import { type ControlRecords, inOneStep, timeText } from '../control';
import { newId } from '../secrets';
import type { Account } from './accounts';

// A store pays from its owner's wallet. Amounts are whole paise.

type EntryWanted = Pick<WalletEntry, 'request' | 'amount' | 'credit'>;

const MAX_LISTED = 5000;

export function readWallet(control: ControlRecords, store: string, asker: Account): Wallet {
  const owner = readOwner(control, store);
  return {
    balance: readBalance(control, owner.id),
    mine: owner.id === asker.id,
    owner_email: owner.email,
    owner_name: owner.name,
  };
}

export function listWalletUsage(control: ControlRecords, store: string, asker: Account): WalletEntry[] {
  const owner = readOwner(control, store);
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
export function enterInWallet(control: ControlRecords, store: string, entry: EntryWanted): void {
  inOneStep(control, () => {
    const owner = readOwner(control, store);
    enter(control, owner.id, owner.gstin || store, entry);
  });
}

/**
 * Adds money to the wallet of the account with this e-mail address, or takes back below zero what was added by mistake.
 * Answers what it then holds.
 */
export function addMoney(control: ControlRecords, email: string, amount: number): number {
  return inOneStep(control, () => {
    const owner = value<string>(
      control.database,
      'SELECT id FROM accounts WHERE email = ?',
      email.trim().toLowerCase(),
    );
    if (!owner) throw new Refusal(404, 'There is no account with this e-mail address.');
    const entry =
      amount < 0
        ? { request: 'Money taken back', amount: -amount, credit: false }
        : { request: 'Money added', amount, credit: true };
    return enter(control, owner, '', entry);
  });
}

/** What the store's owner can still spend. */
export function storeBalance(control: ControlRecords, store: string): number {
  return readBalance(control, readOwner(control, store).id);
}

function enter(
  control: ControlRecords,
  owner: string,
  store: string,
  { request, amount, credit }: EntryWanted,
): number {
  const balance = readBalance(control, owner) + (credit ? amount : -amount);
  run(
    control.database,
    `INSERT INTO wallet_entries (id, owner, at, store, request, amount, credit, balance)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    newId(),
    owner,
    timeText(control),
    store,
    request,
    amount,
    credit ? 1 : 0,
    balance,
  );
  return balance;
}

function readOwner(control: ControlRecords, store: string): Account & { gstin: string } {
  const owner = row<Account & { gstin: string }>(
    control.database,
    `SELECT a.id, a.email, a.name, s.gstin FROM stores s JOIN accounts a ON a.id = s.owner WHERE s.id = ?`,
    store,
  );
  if (!owner) throw new Error('The store is gone.');
  return owner;
}

function readBalance(control: ControlRecords, owner: string): number {
  return (
    value<number>(
      control.database,
      'SELECT balance FROM wallet_entries WHERE owner = ? ORDER BY number DESC LIMIT 1',
      owner,
    ) ?? 0
  );
}
