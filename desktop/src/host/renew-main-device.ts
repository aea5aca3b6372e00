import { join } from 'node:path';
import type { Authority } from '@zarvo/native-contract/authority';
import { type NewDevice, registerDevice, renewDevice } from '@zarvo/native-contract/control/devices';
import { type ControlStore, listStores } from '@zarvo/native-contract/control/stores';
import { fillPath } from '@zarvo/native-contract/request-address';
import type { NativeHost } from '@zarvo/native-runtime/native-host';
import { RequestFailure } from '@zarvo/service/request-failure';
import type { DeviceCredential } from './device-vault';
import { findBooks } from './installed-year';

type Host = Pick<NativeHost, 'control'> & { booksFolder: string };

/**
 * What is known of the company's main device, where this computer has the newest books: it is that device then, and has
 * lost only what it proved that with. Null where others are newer, as those of an old copy of its disk find them, and
 * where another computer has taken its place: then this one has a read-only copy of the present epoch, and its other
 * years say nothing more.
 */
async function mainDeviceOfNewestBooks(host: Host, store: string): Promise<Authority | null> {
  const books = await findBooks(join(host.booksFolder, store));
  if (!books.some(({ writable }) => writable)) return null;
  const { items } = await host.control<{ items: ControlStore[] }>(listStores.path);
  const known = items.find(({ store_id }) => store_id === store);
  if (!known) return null;
  const { authority, ledgers } = known;
  const current = books.filter(({ epoch }) => epoch === authority.epoch);
  const areNewest = current.every(({ ledgerId, writable, backupId }) => {
    const latest = ledgers.find(({ ledger_id }) => ledger_id === ledgerId)?.latest_verified_backup_id;
    return writable && (!latest || latest === backupId);
  });
  return current.length > 0 && areNewest ? authority : null;
}

/** Makes this computer again the main device that it was; null where it isn't that any more. */
export async function renewMainDevice(host: Host, store: string): Promise<NewDevice | null> {
  const main = await mainDeviceOfNewestBooks(host, store);
  return main && renew(host, store, main.primary_device_id);
}

/**
 * Gives this computer a place in the company again, whose service refuses its secret: as the main device, where somebody
 * else has only got a newer one for that; else as another device, since the books go on elsewhere. Null where neither is
 * for this account to do. `leases` keeps, by company, the lease under which this computer was refused first.
 */
export async function renewRefusedDevice(
  host: Host,
  store: string,
  { id, label }: DeviceCredential,
  leases: Map<string, string>,
): Promise<NewDevice | null> {
  const main = await mainDeviceOfNewestBooks(host, store);
  const wasMain = main?.primary_device_id === id;
  // That lease may be this computer's own, from before. Whoever renews it since works as the main device, even if he has
  // saved nothing yet.
  const refusedUnder = leases.get(store) ?? main?.lease_expires_at ?? '';
  if (wasMain && !(main.lease_valid && main.lease_expires_at > refusedUnder)) {
    leases.set(store, refusedUnder);
    return renew(host, store, id);
  }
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
