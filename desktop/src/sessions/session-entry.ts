import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import type { Controller, LedgerOpening } from '@zarvo/native-runtime/controller';
import { requireIdentifier } from '@zarvo/native-runtime/store-calls';
import type { DesktopHost } from '../host/desktop-host';

/** One open year, shared by all tabs that show it in the same mode. */
export interface SessionEntry {
  readonly key: string;
  /** The session is replaced when something changes, never changed in its place. */
  session: LedgerSession;
  readonly host: DesktopHost;
  readonly controller: Controller;
  readonly tabs: Set<string>;
  /** The main device's epoch, as the year's engine said it when it opened; null on other devices. */
  readonly epoch: number | null;
  /** Aborted once the year is frozen or being stopped: it serves no other device, no new tab and no print. */
  readonly retirement: AbortController;
  readonly isRetiring: boolean;
}

export function keyFor({ storeId, ledgerId, mode }: LedgerOpening): string {
  if (mode !== 'local' && mode !== 'connected') throw new Error('Invalid ledger mode');
  return [requireIdentifier(storeId), requireIdentifier(ledgerId), mode].join('/');
}

/** Whether this computer is the store's main device: then the year outlives its tabs. */
export function isEdited({ session }: SessionEntry): boolean {
  return session.mode === 'managed_primary';
}

/** Whether the backup asked for is another one than this copy shows. */
export function showsOtherBackup({ session }: SessionEntry, { backupId }: LedgerOpening): boolean {
  return session.mode === 'managed_readonly' && backupId !== undefined && backupId !== session.backupId;
}

export function copyOf(session: LedgerSession): LedgerSession {
  return { ...session, headers: { ...session.headers } };
}

/** Lets everything end, then raises the first failure. */
export async function settleAll(tasks: Promise<unknown>[]): Promise<void> {
  for (const outcome of await Promise.allSettled(tasks)) {
    if (outcome.status === 'rejected') throw outcome.reason;
  }
}
