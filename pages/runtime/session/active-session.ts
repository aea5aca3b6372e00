import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { useSyncExternalStore } from 'react';

/** The page's copy of the open year. Its status poll sets the last three. */
export interface ActiveSession extends Omit<LedgerSession, 'writeAllowed'> {
  writeAllowed?: boolean;
  /** This main device has no internet: work stays here and other devices can't edit through it. */
  offline?: boolean;
  /** Another device has become the main device: nothing more can be saved here. */
  replaced?: boolean;
}

const RUNTIME_CHANGED = 'zarvo-runtime-changed';

let active: ActiveSession | null = null;

export function activeSession(): ActiveSession | null {
  return active;
}

export function setActiveSession(session: ActiveSession | null): void {
  active = session;
  window.dispatchEvent(new Event(RUNTIME_CHANGED));
}

export function onRuntimeChange(listener: () => void): () => void {
  window.addEventListener(RUNTIME_CHANGED, listener);
  return () => window.removeEventListener(RUNTIME_CHANGED, listener);
}

export function useActiveSession(): ActiveSession | null {
  return useSyncExternalStore(onRuntimeChange, activeSession, () => null);
}
