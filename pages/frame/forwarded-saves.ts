import { useRouter } from '@tanstack/react-router';
import type { ForwardedSave } from '@zarvo/native-contract/bridge';
import { useEffect, useEffectEvent } from 'react';
import { DATA_CHANGED } from '~/runtime/books/data-changes';
import { hostBridge } from '~/runtime/host/bridges';
import { activeSession } from '~/runtime/session/active-session';
import { useRuntime } from '~/runtime/session/runtime-provider';

/** On the main device: says what another device has saved in the year shown here, and shows it at once. */
export function useForwardedSaves(): void {
  const router = useRouter();
  const { mode, ledgerId } = useRuntime();
  const hear = useEffectEvent(async (save: ForwardedSave) => {
    const session = activeSession();
    if (session?.storeId !== save.storeId || session.ledgerId !== save.ledgerId) return;
    // This event tells every tab that shows the year.
    window.dispatchEvent(new Event(DATA_CHANGED));
    const { showForwardedSaveToast } = await import('~/entry/saved-document');
    await showForwardedSaveToast(save, router);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another year begins to listen anew
  useEffect(() => {
    if (mode !== 'managed_primary') return;
    return hostBridge()?.onForwardedSave?.(save => void hear(save));
  }, [mode, ledgerId]);
}
