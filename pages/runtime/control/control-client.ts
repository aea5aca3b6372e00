/*
 * Calls the control service for accounts, stores, handoffs, backups, devices and wallets. Each
 * function passes an operation from the shared contract to `callControl`, with the token, path
 * parameters and body it needs. Authorities are brought into one form before they are handed on,
 * and those of `fetchStores` also get their lease put on this clock. Nothing is kept here between
 * calls, so callers hold the address, the token and the account.
 */
import type { Authority, Handoff } from '@zarvo/native-contract/authority';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import type { ControlAccount } from '@zarvo/native-contract/bridge';
import * as accounts from '@zarvo/native-contract/control/accounts';
import * as authorities from '@zarvo/native-contract/control/authority';
import * as backups from '@zarvo/native-contract/control/backups';
import * as devices from '@zarvo/native-contract/control/devices';
import { type ControlStore, listStores } from '@zarvo/native-contract/control/stores';
import * as wallets from '@zarvo/native-contract/control/wallet';
import { ControlServiceError, callControl } from './control-request';

// `origin` is the control service's own address: every call names it, since a page may learn it late.

const BACKUPS_PER_PAGE = 200;
/**
 * Looked at after a whole page is added: 25 full pages of 200 reach it.
 */
const MOST_BACKUPS = 5_000;

/**
 * The caller makes the key, and must send the same one again for a second try to count as the same
 * sign-up.
 */
export function signUp(
  origin: string,
  body: accounts.NewAccount,
  idempotencyKey: string,
): Promise<accounts.SignedUp> {
  return callControl(origin, accounts.signUp, { headers: { 'Idempotency-Key': idempotencyKey }, body });
}

export async function signInWithPassword(
  origin: string,
  identity: string,
  password: string,
): Promise<ControlAccount> {
  try {
    const { token, record } = await callControl(origin, accounts.signInWithPassword, {
      body: { identity, password },
    });
    // An empty email in the record gives way to what was typed.
    return { token, userId: record.id, email: record.email || identity };
  } catch (error) {
    // Only a 400 is taken for wrong particulars. Other failures, such as status 0 without an
    // answer, go on unchanged, so that they aren't blamed on the password.
    if (!(error instanceof ControlServiceError) || error.status !== 400) throw error;
    const sentence = 'The email or password is wrong.';
    throw new ControlServiceError(400, sentence, { password: sentence });
  }
}

/**
 * Trades the present token for a new one. The result isn't stored here: the caller must put it in
 * place of the old account.
 */
export async function refreshControlSession(
  origin: string,
  account: ControlAccount,
): Promise<ControlAccount> {
  const { token, record } = await callControl(origin, accounts.renewSignIn, { token: account.token });
  return { token, userId: record.id, email: record.email || account.email };
}

export async function fetchStores(origin: string, token: string): Promise<ControlStore[]> {
  const { items = [] } = await callControl(origin, listStores, { token });
  return items.map(store => ({ ...store, authority: leaseByThisClock(normalizeAuthority(store.authority)) }));
}

const LEASE_MS = 60_000;

/**
 * Puts the end of a lease on this computer's clock, which may be hours off. The main device would otherwise never be
 * online, or never be gone.
 */
function leaseByThisClock(authority: Authority): Authority {
  const { lease_expires_at, lease_valid, lease_left_ms } = authority;
  if (!lease_expires_at) return authority;
  const now = Date.now();
  // The time left, where told, comes first and may be negative: 45,000 puts the end 45 seconds
  // from now, -300,000 five minutes ago. Without it a valid lease gets a full minute from now,
  // while one that is over ends at the told time or now, whichever is earlier, so that it never
  // ends in the future.
  const left = lease_left_ms ?? (lease_valid ? LEASE_MS : Math.min(0, Date.parse(lease_expires_at) - now));
  return { ...authority, lease_expires_at: new Date(now + left).toISOString() };
}

/** Older answers spread a move's fields over the authority itself. */
function normalizeAuthority(authority: Authority): Authority {
  const { handoff_id, target_device_id = '', final_backup_id = '', final_backups = {} } = authority;
  // An authority that has a `handoff`, or names no move, is left as it is, so passing one through
  // twice changes nothing more.
  if (authority.handoff || !handoff_id) return authority;
  const handoff: Handoff = {
    handoff_id,
    target_device_id,
    started_at: '',
    final_backup_id,
    final_backup_verification_status: '',
    final_backups,
  };
  return { ...authority, handoff };
}

export async function startHandoff(
  origin: string,
  token: string,
  store: string,
  targetDeviceId: string,
  epoch: number,
): Promise<void> {
  const body = { target_device_id: targetDeviceId, epoch };
  // Awaited though the answer isn't handed on, so that a refusal reaches the caller.
  await callControl(origin, authorities.startHandoff, { token, parameters: { store }, body });
}

export async function cancelHandoff(
  origin: string,
  token: string,
  store: string,
  handoffId: string,
): Promise<Authority> {
  const body = { handoff_id: handoffId };
  return normalizeAuthority(
    await callControl(origin, authorities.cancelHandoff, { token, parameters: { store }, body }),
  );
}

/**
 * Takes in the books that the store has from the older application; `acknowledged` names, by year, the backup whose
 * data the user has looked at.
 */
export async function enrollStore(
  origin: string,
  token: string,
  store: string,
  acknowledged: Record<string, string>,
): Promise<Authority> {
  const body = { ack_backups: acknowledged, acknowledge_existing_data: true as const };
  return normalizeAuthority(
    await callControl(origin, authorities.enrollStore, { token, parameters: { store }, body }),
  );
}

/** The store's backups, the newest first. Reads no further page once one holds a backup that passes `isLast`. */
export async function listBackups(
  origin: string,
  token: string,
  store: string,
  ledger: string,
  isLast?: (backup: BackupRecord) => boolean,
): Promise<BackupRecord[]> {
  const found: BackupRecord[] = [];
  let before = '';
  do {
    const { items = [], next_cursor } = await callControl(origin, backups.listBackups, {
      token,
      parameters: { store, ledger },
      query: { limit: BACKUPS_PER_PAGE, before },
    });
    found.push(...items);
    // A passing backup ends the reading, but its whole page is kept: with 200 to a page, a match
    // at the 251st still gives 400. An empty cursor ends it too.
    before = isLast && items.some(isLast) ? '' : next_cursor;
  } while (before && found.length < MOST_BACKUPS);
  return found;
}

export function setDeviceLabel(origin: string, token: string, store: string, device: string, label: string) {
  return callControl(origin, devices.labelDevice, { token, parameters: { store, device }, body: { label } });
}

export async function removeDevice(
  origin: string,
  token: string,
  store: string,
  device: string,
): Promise<void> {
  await callControl(origin, devices.removeDevice, { token, parameters: { store, device } });
}

export function fetchWallet(origin: string, token: string, store: string): Promise<wallets.Wallet> {
  return callControl(origin, wallets.readWallet, { token, parameters: { store } });
}

export async function fetchWalletUsage(
  origin: string,
  token: string,
  store: string,
): Promise<wallets.WalletEntry[]> {
  // An answer without `items` counts as no usage.
  const { items = [] } = await callControl(origin, wallets.listWalletUsage, { token, parameters: { store } });
  return items;
}
