import type { ControlAccount } from '@zarvo/native-contract/bridge';
import { CONTROL_TOKEN_HEADER } from '@zarvo/native-contract/headers';
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';
import { readStoredText, writeStoredText } from '../stored-text';

export const ACCOUNT_CHANGED = 'zarvo-control-session-changed';
const ACCOUNT_KEY = 'zarvo.account';

let signedIn: ControlAccount | null = null;

export function controlSession(): ControlAccount | null {
  return signedIn;
}

export function setControlSession(account: ControlAccount | null): void {
  signedIn = account;
  window.dispatchEvent(new Event(ACCOUNT_CHANGED));
}

/** The headers by which the books ask other services as the signed-in account. */
export function controlTokenHeaders(): Record<string, string> {
  return signedIn ? { [CONTROL_TOKEN_HEADER]: signedIn.token } : {};
}

/**
 * Keeps the account on this device. Only the pages of a phone do that themselves: there the storage is the
 * application's own.
 */
export function saveControlAccount(account: ControlAccount | null): void {
  writeStored(ACCOUNT_KEY, account);
}

export function loadControlAccount(): ControlAccount | null {
  const stored = readStored(ACCOUNT_KEY);
  if (!isRecord(stored)) return null;
  const { token, userId, email } = stored;
  if (typeof token !== 'string' || typeof userId !== 'string' || typeof email !== 'string') return null;
  return { token, userId, email };
}

/** When the token ends, in milliseconds since 1970; 0 when it doesn't say. */
export function tokenExpiry(token: string): number {
  try {
    const body = (token.split('.')[1] ?? '').replaceAll('-', '+').replaceAll('_', '/');
    const { exp } = JSON.parse(atob(body));
    return typeof exp === 'number' ? exp * 1000 : 0;
  } catch {
    return 0;
  }
}

const storeListKey = (userId: string) => `zarvo.launcher.stores.${userId}`;

/** A user's last list of stores, shown while the control service can't be reached. */
export function loadStoreList(userId: string): unknown {
  return readStored(storeListKey(userId));
}

export function saveStoreList(userId: string, stores: readonly unknown[]): void {
  writeStored(storeListKey(userId), stores);
}

export function clearStoreList(userId: string): void {
  writeStored(storeListKey(userId), null);
}

function readStored(key: string): unknown {
  return readJson(readStoredText(key) ?? '');
}

function writeStored(key: string, value: unknown): void {
  writeStoredText(key, value === null ? null : JSON.stringify(value));
}
