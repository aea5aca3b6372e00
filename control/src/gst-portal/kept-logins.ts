import { hkdfSync } from 'node:crypto';
import { type BooksDatabase, row, run } from '@zarvo/service/database';
import { KEY_BYTES, openSealedText, sealText } from '@zarvo/service/sealed-text';
import type { ControlRecords } from '../control';

// The logins of the e-invoice portal lie in one file of the service's folder, and nobody may read them elsewhere. So the
// records, of which there is a copy outside, have each company's login as only its own device can open it: of a
// device's secret, the service keeps no more than a hash.

/** The device that asks the portal for its company. */
export interface LoginKeeper {
  store: string;
  secret: string;
}

export function keepLogin(control: ControlRecords, device: LoginKeeper, login: string): void {
  const kept = readRow(control, device.store);
  if (kept && !kept.replaces_file && openLogin(device, kept.sealed) === login) return;
  run(
    control.database,
    'INSERT OR REPLACE INTO kept_logins (store, sealed) VALUES (?, ?)',
    device.store,
    sealText(keyOf(device), login, Buffer.from(device.store)),
  );
}

export function forgetLogin(control: ControlRecords, store: string): void {
  run(control.database, 'DELETE FROM kept_logins WHERE store = ?', store);
}

/**
 * The login of a company, where the file of logins was lost with the folder. Where somebody has deleted that file, the
 * company has no login any more.
 */
export function readKeptLogin(control: ControlRecords, device: LoginKeeper): string | null {
  const kept = readRow(control, device.store);
  if (kept?.replaces_file) return openLogin(device, kept.sealed);
  forgetLogin(control, device.store);
  return null;
}

/** Has the kept logins stand in for the file of logins, which is lost until somebody puts one in its place. */
export function useKeptLogins(records: BooksDatabase): void {
  const { changes } = run(records, 'UPDATE kept_logins SET replaces_file = 1');
  if (changes === 0) return;
  console.error(
    `gst-portal.json is lost, too: ${changes} companies go on with the logins that they used last, until it is there again.`,
  );
}

function readRow(control: ControlRecords, store: string) {
  return row<{ sealed: Buffer; replaces_file: number }>(
    control.database,
    'SELECT sealed, replaces_file FROM kept_logins WHERE store = ?',
    store,
  );
}

function openLogin(device: LoginKeeper, sealed: Buffer): string | null {
  try {
    return openSealedText(keyOf(device), sealed, Buffer.from(device.store));
  } catch {
    // The login can't be opened where another device of the company asked last: it was sealed for that one.
    return null;
  }
}

function keyOf({ secret }: LoginKeeper): Uint8Array {
  return new Uint8Array(hkdfSync('sha256', secret, '', 'login of the e-invoice portal', KEY_BYTES));
}
