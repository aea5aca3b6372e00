import { useEffect } from 'react';
import { useActiveSession } from '~/runtime/session/active-session';
import { useActionState } from '~/stores/action-state';
import { autoAcceptMove } from '~/stores/main-device-actions';
import { useStoreDirectory } from '~/stores/store-directory';

/** Takes over the open company as soon as another device has handed it to this one. */
export function useMoveToHere(): void {
  const directory = useStoreDirectory();
  const { busy } = useActionState();
  const session = useActiveSession();
  const { stores, now, native } = directory;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new list of companies may end a move
  useEffect(() => {
    const store = stores.find(({ store_id }) => store_id === session?.storeId);
    if (!store || !native || !directory.session) return;
    void autoAcceptMove(directory, directory.input(store, session?.ledgerId), () => undefined);
  }, [stores, now, native, directory.session, busy, session?.storeId, session?.ledgerId]);
}
