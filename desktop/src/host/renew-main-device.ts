import { join } from 'node:path';
import { type NewDevice, registerDevice, renewDevice } from '@zarvo/native-contract/control/devices';
import { type ControlStore, listStores } from '@zarvo/native-contract/control/stores';
import { fillPath } from '@zarvo/native-contract/request-address';
import type { NativeHost } from '@zarvo/native-runtime/native-host';
import { RequestFailure } from '@zarvo/service/request-failure';
import type { DeviceCredential } from './device-vault';
import { findOwnBooks } from './installed-year';

type Host = Pick<NativeHost, 'control'> & { booksFolder: string };

/**
 * The id of the company's main device, where this computer has the newest books: it is that device then, and has lost
 * only what it proved that with. Null where others are newer, as those of an old copy of its disk find them.
 */
async function mainDeviceOfNewestBooks(host: Host, store: string): Promise<string | null> {
  const own = await findOwnBooks(join(host.booksFolder, store));
  if (own.length === 0) return null;
  const { items } = await host.control<{ items: ControlStore[] }>(listStores.path);
  const known = items.find(({ store_id }) => store_id === store);
  if (!known) return null;
  const { authority, ledgers } = known;
  const current = own.filter(({ epoch }) => epoch === authority.epoch);
  const areNewest = current.every(({ ledgerId, backupId }) => {
    const latest = ledgers.find(({ ledger_id }) => ledger_id === ledgerId)?.latest_verified_backup_id;
    return !latest || latest === backupId;
  });
  return current.length > 0 && areNewest ? authority.primary_device_id : null;
}

/** Makes this computer again the main device that it was; null where it isn't that any more. */
export async function renewMainDevice(host: Host, store: string): Promise<NewDevice | null> {
  const device = await mainDeviceOfNewestBooks(host, store);
  return device === null ? null : renew(host, store, device);
}

/**
 * Gives this computer a place in the company again, whose service refuses its secret: as the main device, where somebody
 * else has only got a newer one for that; else as another device, since the books have gone on elsewhere. Null where
 * neither is for this account to do.
 */
export async function renewRefusedDevice(
  host: Host,
  store: string,
  { id, label }: DeviceCredential,
): Promise<NewDevice | null> {
  const device = await mainDeviceOfNewestBooks(host, store);
  if (device !== null) return device === id ? renew(host, store, id) : null;
  const { method, path } = registerDevice;
  return host.control<NewDevice>(fillPath(path, { store }), { method, body: { label } });
}

async function renew(host: Host, store: string, device: string): Promise<NewDevice | null> {
  const { method, path } = renewDevice;
  try {
    return await host.control<NewDevice>(fillPath(path, { store, device }), { method });
  } catch (error) {
    // Whoever may not manage the company works here as on any other device.
    if (error instanceof RequestFailure && [403, 404].includes(error.status)) return null;
    throw error;
  }
}
