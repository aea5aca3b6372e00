/*
 * Lets a component follow the control session: `useSyncExternalStore` reads it again when
 * `ACCOUNT_CHANGED` fires on the window, and uses null for a server render.
 */
import type { ControlAccount } from '@zarvo/native-contract/bridge';
import { useSyncExternalStore } from 'react';
import { ACCOUNT_CHANGED, controlSession } from '~/runtime/control/control-account';

/** Who is signed in to the control service. */
export function useControlSession(): ControlAccount | null {
  return useSyncExternalStore(subscribe, controlSession, () => null);
}

function subscribe(listener: () => void): () => void {
  window.addEventListener(ACCOUNT_CHANGED, listener);
  return () => window.removeEventListener(ACCOUNT_CHANGED, listener);
}
