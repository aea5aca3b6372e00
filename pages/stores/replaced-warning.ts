import { useEffect, useEffectEvent } from 'react';
import { toast } from '~/kit/toast/toast';
import { useActiveSession } from '~/runtime/session/active-session';
import { finalBackupsVerified } from './device-actions';
import { isMainDevice, keeperName, replacedWhileAway } from './main-device';
import type { DecisionInput } from './open-decision';
import { forgetMainHereEpoch, rememberedMainHereEpoch, rememberNamedCopy, wasCopyNamed } from './remembered';
import type { StoreDirectory } from './store-directory';

/** Says once that work is missing from the open books when another device became the main device meanwhile. */
export function useReplacedWarning(directory: StoreDirectory, input: DecisionInput | null): void {
  const { replacedBooks = '' } = useActiveSession() ?? {};
  const warn = useEffectEvent(() => {
    if (input) void warnIfReplaced(directory, input, replacedBooks);
  });
  const isKnown = input !== null && input.deviceId !== null && !input.checking && !directory.offline;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each other company or copy may have its own warning
  useEffect(() => {
    if (isKnown) warn();
  }, [isKnown, input?.store.store_id, replacedBooks]);
}

/** `replacedBooks` is where this device's own books were kept when the others took their place. */
async function warnIfReplaced(
  directory: StoreDirectory,
  input: DecisionInput,
  replacedBooks: string,
): Promise<void> {
  const { store, deviceId } = input;
  const isMissing = await isWorkMissing(directory, input);
  const isNewCopy = replacedBooks !== '' && !wasCopyNamed(replacedBooks);
  if (!isMissing && !isNewCopy) return;
  if (isNewCopy) rememberNamedCopy(replacedBooks);

  const { authority, store_id } = store;
  const event = isMainDevice(authority, deviceId)
    ? 'A backup took the place of the books on this device.'
    : `${keeperName(authority, deviceId)} became the main device while this device was away.`;
  const copy = isNewCopy
    ? ' The books as they were here are kept on this computer: whoever runs your Zarvo can open them as a company of their own.'
    : '';
  const id = `replaced-${store_id}`;
  toast.warning(`${event} Work saved on this device after its last backup is not in the books.${copy}`, {
    id,
    durationMs: 0,
    action: { label: 'OK', run: () => toast.close(id) },
  });
}

/**
 * Whether work that this device did as the main one is missing from the open books. While the service doesn't answer,
 * nothing is said, and the next opening asks again.
 */
async function isWorkMissing(
  directory: StoreDirectory,
  { store, deviceId }: DecisionInput,
): Promise<boolean> {
  const epoch = rememberedMainHereEpoch(store.store_id);
  if (!deviceId || epoch === null || !replacedWhileAway(store.authority, deviceId, epoch)) return false;
  try {
    const isComplete = await finalBackupsVerified(directory, store, deviceId, epoch);
    forgetMainHereEpoch(store.store_id);
    return !isComplete;
  } catch {
    return false;
  }
}
