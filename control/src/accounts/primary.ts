import type { Authority } from '@zarvo/native-contract/authority';
import { commitUnsynced } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { type Control, timeText } from '../control';
import { changeAuthority, holdsLease, type Store } from '../stores';

// How a device becomes a store's main device, and stays it. Only here does the epoch rise: the main device knows by
// it that its own copy of the books is still the newest.

/** Ledger id → backup id: what the new main device has installed. */
type InstalledBackups = Record<string, string>;

export const NO_MOVE = { handoff: '', handoffTarget: '', handoffStartedAt: '', finalBackups: {} };

export function renewLease(control: Control, storeId: string, device: string, epoch: number): Authority {
  const renew = (store: Store) => {
    requirePrimary(store, device, epoch);
    if (store.status !== 'active') throw new Refusal(409, 'The main device of this company is being moved.');
    return { leaseExpiresAt: timeText(control, control.leaseMs) };
  };
  // A lease needn't be on the disk at once: after a power cut every lease counts as running.
  return commitUnsynced(control.database, () => changeAuthority(control, storeId, renew));
}

export function activatePrimary(
  control: Control,
  storeId: string,
  device: string,
  installed: InstalledBackups,
): Authority {
  return changeAuthority(control, storeId, store => {
    if (store.status !== 'unassigned' || store.epoch !== 0) {
      throw new Refusal(409, 'A primary device is already assigned. Refresh the store before continuing.');
    }
    requireLatestBackups(store, installed);
    return newPrimary(control, store, device);
  });
}

export function acceptHandoff(
  control: Control,
  storeId: string,
  device: string,
  handoff: string,
  installed: InstalledBackups,
): Authority {
  return changeAuthority(control, storeId, store => {
    if (store.status !== 'frozen' || store.handoff !== handoff || store.handoffTarget !== device) {
      throw new Refusal(409, 'This transfer is no longer assigned to this device');
    }
    requireLeaseOver(control, store);
    if (!isForEveryYear(store, installed, ledger => store.finalBackups[ledger.ledger_id])) {
      throw new Refusal(409, 'The final backups of this transfer are not all in yet, or are others.');
    }
    return newPrimary(control, store, device);
  });
}

/** Makes this the main device in place of one that is lost. */
export function recoverPrimary(
  control: Control,
  storeId: string,
  device: string,
  installed: InstalledBackups,
): Authority {
  return changeAuthority(control, storeId, store => {
    if (store.epoch < 1) throw new Refusal(409, 'This company has no main device to take over from.');
    if (store.primaryDevice === device) throw new Refusal(409, 'This device is the main device already.');
    requireLeaseOver(control, store);
    requireLatestBackups(store, installed);
    return newPrimary(control, store, device);
  });
}

/** Takes in a company whose books an older application kept until now. */
export function enrollStore(control: Control, storeId: string, installed: InstalledBackups): Authority {
  return changeAuthority(control, storeId, store => {
    if (store.status !== 'unmanaged') throw new Refusal(409, 'The books of this company are here already.');
    requireLatestBackups(store, installed);
    return { status: 'unassigned', epoch: 0 };
  });
}

export function requirePrimary(store: Store, device: string, epoch: number): void {
  if (store.primaryDevice !== device || store.epoch !== epoch) {
    throw new Refusal(409, 'Another device keeps the books of this company now.');
  }
}

function newPrimary(control: Control, store: Store, device: string): Partial<Store> {
  return {
    ...NO_MOVE,
    status: 'active',
    epoch: store.epoch + 1,
    primaryDevice: device,
    leaseExpiresAt: timeText(control, control.leaseMs),
  };
}

function requireLeaseOver(control: Control, store: Store): void {
  if (holdsLease(control, store)) {
    throw new Refusal(409, 'Wait for the previous editing access to expire before changing primary');
  }
}

function requireLatestBackups(store: Store, installed: InstalledBackups): void {
  if (!isForEveryYear(store, installed, ledger => ledger.latest_verified_backup_id)) {
    throw new Refusal(409, 'A newer backup exists. Refresh and try again.');
  }
}

function isForEveryYear(
  store: Store,
  installed: InstalledBackups,
  expected: (ledger: Store['ledgers'][number]) => string | undefined,
): boolean {
  return (
    Object.keys(installed).length === store.ledgers.length &&
    store.ledgers.every(ledger => {
      const backup = expected(ledger);
      return Boolean(backup) && installed[ledger.ledger_id] === backup;
    })
  );
}
