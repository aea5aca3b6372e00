import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { useSyncExternalStore } from 'react';

/** The page's copy of the open year. Its status poll sets `writeAllowed` and the three below it. */
export interface ActiveSession extends Omit<LedgerSession, 'writeAllowed'> {
  writeAllowed?: boolean;
  /** This main device has no internet: work stays here and other devices can't edit through it. */
  offline?: boolean;
  /** Another device has become the main device: nothing more can be saved here. */
  replaced?: boolean;
  /** What keeps a page from editing through the main device, where it isn't the device itself that is away. */
  pausedBy?: 'line' | 'service' | 'move' | null;
  /** Since when nobody answers for these books: they are about to open again, and what is being typed waits for that. */
  awaySince?: number;
}

const RUNTIME_CHANGED = 'zarvo-runtime-changed';

type Year = Pick<LedgerSession, 'storeId' | 'ledgerId'>;

let active: ActiveSession | null = null;
let lastYear: Year | null = null;

export function activeSession(): ActiveSession | null {
  return active;
}

/** The open year, or the one that was open before the books went away: the page's address belongs to it. */
export function yearOfPage(): Year | null {
  return lastYear;
}

export function isYearOfPage({ storeId, ledgerId }: Year): boolean {
  return lastYear?.storeId === storeId && lastYear.ledgerId === ledgerId;
}

/** Forgets the year: whoever comes next on this page has other books in mind. */
export function forgetYearOfPage(): void {
  lastYear = null;
}

export function setActiveSession(session: ActiveSession | null): void {
  active = session;
  if (session && !isYearOfPage(session)) lastYear = session;
  window.dispatchEvent(new Event(RUNTIME_CHANGED));
}

const ASK_STATUS = 'zarvo-ask-status';

/** What is known of the open year may be over: it is asked for at once. */
export function askStatusNow(): void {
  window.dispatchEvent(new Event(ASK_STATUS));
}

export function onStatusDoubted(listener: () => void): () => void {
  window.addEventListener(ASK_STATUS, listener);
  return () => window.removeEventListener(ASK_STATUS, listener);
}

export function onRuntimeChange(listener: () => void): () => void {
  window.addEventListener(RUNTIME_CHANGED, listener);
  return () => window.removeEventListener(RUNTIME_CHANGED, listener);
}

export function useActiveSession(): ActiveSession | null {
  return useSyncExternalStore(onRuntimeChange, activeSession, () => null);
}
