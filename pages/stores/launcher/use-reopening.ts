/*
 * Reports whether the desktop context asks for a restore, together with the latest progress, or
 * null when it does not. The window event makes React read the context again, and progress is
 * listened to only during a reopening.
 */
import type { OperationProgress } from '@zarvo/native-contract/ledger-session';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { CONTEXT_APPLIED, getDesktopContext } from '~/runtime/desktop-tab/tab-context';
import { hostBridge } from '~/runtime/host/bridges';

/** The desktop is about to open the year that this tab had before the application closed. */
export interface Reopening {
  progress: OperationProgress | null;
}

export function useReopening(): Reopening | null {
  // The snapshot is a plain boolean, so an event that leaves the answer unchanged causes no new
  // render.
  const isReopening = useSyncExternalStore(
    listener => {
      window.addEventListener(CONTEXT_APPLIED, listener);
      return () => window.removeEventListener(CONTEXT_APPLIED, listener);
    },
    () => Boolean(getDesktopContext()?.restore),
    () => false,
  );
  const [progress, setProgress] = useState<OperationProgress | null>(null);
  // What the bridge returns becomes the effect's cleanup; without a bridge there is none.
  useEffect(() => (isReopening ? hostBridge()?.onOperationProgress(setProgress) : undefined), [isReopening]);
  return isReopening ? { progress } : null;
}
