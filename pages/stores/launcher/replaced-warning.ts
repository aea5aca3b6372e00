/*
 * Warns a device that was the main one, and lost that role while away, that its last work may be
 * missing. The remembered epoch is the only state: it is compared with the store's authority, then
 * cleared once the final backups could be checked.
 */
import { toast } from '~/kit/toast/toast';
import { finalBackupsVerified } from '../device-actions';
import { keeperName, replacedWhileAway } from '../main-device';
import type { DecisionInput } from '../open-decision';
import { forgetMainHereEpoch, rememberedMainHereEpoch } from '../remembered';
import type { StoreDirectory } from '../store-directory';

/** Says once that work is missing from the books when another device became the main device meanwhile. */
export async function warnIfReplaced(
  directory: StoreDirectory,
  { store, deviceId }: DecisionInput,
): Promise<void> {
  const { authority, store_id } = store;
  const epoch = rememberedMainHereEpoch(store_id);
  // With a remembered epoch of 4, an authority at epoch 5 goes on only if its main device is
  // another one.
  if (directory.offline || !deviceId || epoch === null || !replacedWhileAway(authority, deviceId, epoch))
    return;
  try {
    const complete = await finalBackupsVerified(directory, store, deviceId, epoch);
    // A failed check skips this line, so the epoch stays for another attempt.
    forgetMainHereEpoch(store_id);
    if (complete) return;
  } catch {
    // The next start asks again.
    return;
  }
  // One id for each store lets the OK button close this very toast.
  const id = `replaced-${store_id}`;
  toast.warning(
    `${keeperName(authority, deviceId)} became the main device while this device was away. Work saved on this device after its last backup is not in the books.`,
    { id, durationMs: 0, action: { label: 'OK', run: () => toast.close(id) } },
  );
}
