import { useSyncExternalStore } from 'react';
import { CONTEXT_APPLIED, getDesktopContext } from '~/runtime/desktop-tab/tab-context';

/** Whether the desktop is about to open the year that this tab had before the application closed. */
export function useReopening(): boolean {
  return useSyncExternalStore(
    listener => {
      window.addEventListener(CONTEXT_APPLIED, listener);
      return () => window.removeEventListener(CONTEXT_APPLIED, listener);
    },
    () => Boolean(getDesktopContext()?.restore),
    () => false,
  );
}
