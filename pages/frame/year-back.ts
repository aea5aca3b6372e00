import { useEffect, useRef, useSyncExternalStore } from 'react';
import { applyDesktopContext, getDesktopContext } from '~/runtime/desktop-tab/tab-context';
import { useActiveSession } from '~/runtime/session/active-session';
import { hasWorkOnScreenOnly, onWorkChanged } from '~/runtime/unsaved-work';
import { useActionState } from '~/stores/action-state';
import { refreshStores } from '~/stores/directory/store-queries';
import { openDecision } from '~/stores/open-decision';
import { openYear } from '~/stores/open-year';
import { useStoreDirectory } from '~/stores/store-directory';

const TRY_AGAIN_AFTER_MS = 5_000;

/**
 * Opens the year again that has gone away under a form, as soon as somebody edits it: here, or on the device that it has
 * moved to. Once nothing is typed any more, the tab is one without books.
 */
export function useYearBack(): void {
  const directory = useStoreDirectory();
  const { busy } = useActionState();
  const { awaySince, storeId, ledgerId } = useActiveSession() ?? {};
  const isTyping = useSyncExternalStore(onWorkChanged, hasWorkOnScreenOnly);
  const triedAt = useRef(0);

  useEffect(() => {
    if (awaySince) void refreshStores();
  }, [awaySince]);

  useEffect(() => {
    const context = getDesktopContext();
    // The screen is still being drawn, which the other books would interrupt.
    if (awaySince && !isTyping && context) queueMicrotask(() => applyDesktopContext(context));
  }, [awaySince, isTyping]);

  useEffect(() => {
    const { now, stores } = directory;
    const store = stores.find(({ store_id }) => store_id === storeId);
    // What was known before they went away may say that they are still edited there.
    if (!awaySince || now <= awaySince || !store || busy || now < triedAt.current + TRY_AGAIN_AFTER_MS)
      return;
    const input = directory.input(store, ledgerId);
    const decision = openDecision(input);
    if (decision.kind !== 'open' || decision.readOnly) return;
    triedAt.current = now;
    void openYear(directory, input, () => undefined);
  });
}
