import { join } from 'node:path';
import { type NewDevice, renewDevice } from '@zarvo/native-contract/control/devices';
import { type ControlStore, listStores } from '@zarvo/native-contract/control/stores';
import { fillPath } from '@zarvo/native-contract/request-address';
import type { NativeHost } from '@zarvo/native-runtime/native-host';
import { RequestFailure } from '@zarvo/service/request-failure';
import type { DeviceCredential } from './device-vault';
import { findOwnBooks } from './installed-year';

type Host = Pick<NativeHost, 'control'> & { booksFolder: string };

/**
 * Makes this computer again the main device that it was, where it has lost only what it proved that with: its books may
 * hold more than their last backup. Null where they aren't the newest, such as those of an old copy of its disk, or
 * where the main device is another one than `refused`.
 */
export async function renewMainDevice(
  host: Host,
  store: string,
  refused?: DeviceCredential,
): Promise<NewDevice | null> {
  const own = await findOwnBooks(join(host.booksFolder, store));
  if (own.length === 0) return null;
  const { items } = await host.control<{ items: ControlStore[] }>(listStores.path);
  const known = items.find(({ store_id }) => store_id === store);
  if (!known) return null;
  const { authority, ledgers } = known;
  if (refused && refused.id !== authority.primary_device_id) return null;
  const current = own.filter(({ epoch }) => epoch === authority.epoch);
  const areNewest = current.every(({ ledgerId, backupId }) => {
    const latest = ledgers.find(({ ledger_id }) => ledger_id === ledgerId)?.latest_verified_backup_id;
    return !latest || latest === backupId;
  });
  if (current.length === 0 || !areNewest) return null;
  const parameters = { store, device: authority.primary_device_id };
  const { method, path } = renewDevice;
  try {
    return await host.control<NewDevice>(fillPath(path, parameters), { method });
  } catch (error) {
    // Whoever may not manage the company works here as on any other device.
    if (error instanceof RequestFailure && [403, 404].includes(error.status)) return null;
    throw error;
  }
}
