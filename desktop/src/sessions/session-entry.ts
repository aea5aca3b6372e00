import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import type { Controller, LedgerOpening } from '@zarvo/native-runtime/controller';
import { requireIdentifier } from '@zarvo/native-runtime/store-calls';
import type { DesktopHost } from '../host/desktop-host';

/** One open year, shared by all tabs that show it in the same mode. */
export interface SessionEntry {
  readonly key: string;
  /** Replaced, never changed in place. */
  session: LedgerSession;
  readonly host: DesktopHost;
  readonly controller: Controller;
  readonly tabs: Set<string>;
  /** What the engine of a main device's year said when it opened; null for the others. */
  readonly epoch: number | null;
  /** Aborted once the year is frozen or being stopped: it serves no other device, no new tab and no print. */
  readonly retirement: AbortController;
  readonly isRetiring: boolean;
}

export function keyFor({ storeId, ledgerId, mode }: LedgerOpening): string {
  if (mode !== 'local' && mode !== 'connected') throw new Error('Invalid ledger mode');
  return [requireIdentifier(storeId), requireIdentifier(ledgerId), mode].join('/');
}

/** This computer is the store's main device, so the year outlives its tabs. */
export function isEdited({ session }: SessionEntry): boolean {
  return session.mode === 'managed_primary';
}

/** The backup asked for isn't the one that this copy shows. */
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
