import type { Authority } from '@zarvo/native-contract/authority';
import type { ControlDevice, ControlStore } from '@zarvo/native-contract/control/stores';
import { seenAgo } from './years';

// Who keeps a company's books, and the words for it. `device` is this device's id for the company, or none.

type DeviceId = string | null;

/** The lease runs on for this long after the main device was last heard. */
export const LEASE_MARGIN_MS = 60_000;
/** The service notes once a minute that a device was heard. */
const SILENT_MS = 120_000;

function isLeaseExpired({ lease_expires_at }: Authority, now: number): boolean {
  return !lease_expires_at || Date.parse(lease_expires_at) <= now;
}

export function isKeeperOnline(authority: Authority, now: number): boolean {
  const keeps = authority.status === 'active' || authority.status === 'pending';
  const isKept = keeps && authority.primary_device_id !== '' && !authority.has_closed;
  return isKept && !isLeaseExpired(authority, now);
}

export function isMainDevice({ primary_device_id }: Authority, device: DeviceId): boolean {
  return Boolean(device) && primary_device_id === device;
}

export function isMainDeviceHere(authority: Authority, device: DeviceId): boolean {
  return isMainDevice(authority, device) && authority.status === 'active';
}

export function isMovingAway(authority: Authority, device: DeviceId): boolean {
  return isMainDevice(authority, device) && isMoving(authority);
}

export function isMovingElsewhere({ authority }: ControlStore, device: DeviceId): boolean {
  return isMoving(authority) && !isMainDevice(authority, device) && !isMoveTarget(authority, device);
}

export function isMoving({ status }: Authority): boolean {
  return status === 'pending' || status === 'frozen';
}

export function isMoveTarget({ handoff }: Authority, device: DeviceId): boolean {
  return Boolean(device) && handoff?.target_device_id === device;
}

export function canManageStore({ role }: ControlStore): boolean {
  return role !== 'worker';
}

export function everyYearBackedUp({ ledgers }: ControlStore): boolean {
  return ledgers.length > 0 && ledgers.every(year => year.latest_verified_backup_id);
}

/**
 * Whether another device has become the main one while this one was away. `rememberedEpoch` is the epoch at which this
 * device last opened the company's books as its main device.
 */
export function replacedWhileAway(
  authority: Authority,
  device: DeviceId,
  rememberedEpoch: number | null,
): boolean {
  if (rememberedEpoch === null || !device) return false;
  return authority.epoch > rememberedEpoch && !isMainDevice(authority, device);
}

/** Whether this device can take over the books that are being moved to it. */
export function moveReadyHere(
  authority: Authority,
  device: DeviceId,
  ledgerIds: readonly string[],
  now: number,
): boolean {
  const { handoff, status } = authority;
  if (status !== 'frozen' || !handoff || !isMoveTarget(authority, device)) return false;
  if (!isLeaseExpired(authority, now)) return false;
  if (ledgerIds.length > 0 && ledgerIds.every(id => handoff.final_backups[id])) return true;
  const single = handoff.final_backup_id && handoff.final_backup_verification_status === 'verified';
  return ledgerIds.length < 2 && Boolean(single);
}

/** Whether this device may take over from a lost main device; `backupIds` are the latest verified ones, by year. */
export function canRecover(
  authority: Authority,
  device: DeviceId,
  backupIds: readonly string[],
  now: number,
): boolean {
  const { status, handoff, last_verified_backup_id } = authority;
  if (!device || isMainDevice(authority, device) || !isLeaseExpired(authority, now)) return false;
  if (status === 'unassigned' || status === 'unmanaged') return false;
  const backedUp = backupIds.length ? backupIds.every(Boolean) : Boolean(last_verified_backup_id);
  const finalBackups = Object.keys(handoff?.final_backups ?? {}).length;
  const comesHere = status === 'frozen' && isMoveTarget(authority, device);
  return backedUp && !(comesHere && backupIds.length > 0 && finalBackups >= backupIds.length);
}

export function keeperName(authority: Authority, device: DeviceId): string {
  if (isMainDevice(authority, device)) return 'This device';
  return authority.primary_label || 'The main device';
}

/** When the main device was last heard, such as "seen 5 min ago"; empty when nobody knows. */
export function keeperSeen({ lease_expires_at }: Authority, now: number): string {
  return lease_expires_at && seenAgo(Date.parse(lease_expires_at) - LEASE_MARGIN_MS, now);
}

export function keeperStatusText(authority: Authority, device: DeviceId, now: number): string {
  if (!authority.primary_device_id) return 'Not set';
  const state = isKeeperOnline(authority, now) ? 'online' : keeperSeen(authority, now);
  return [keeperName(authority, device), state].filter(Boolean).join(' · ');
}

export function noKeeperText({ status }: Authority): string {
  return status === 'unmanaged'
    ? 'The older Zarvo app keeps these books.'
    : 'No device keeps these books yet.';
}

export function deviceRoleText(
  { authority }: ControlStore,
  { device_id, revoked }: ControlDevice,
  device: DeviceId,
): string {
  if (revoked) return 'Removed';
  const here = device_id === device;
  if (!isMainDevice(authority, device_id)) return here ? 'This device' : '';
  return here ? 'Main device · this device' : 'Main device';
}

/** How many years of a company that is being moved have their final backup. */
export function finalBackupProgress({ authority, ledgers }: ControlStore): { done: number; total: number } {
  const { handoff } = authority;
  const total = ledgers.length;
  if (total === 1 && handoff?.final_backup_verification_status === 'verified') return { done: 1, total };
  return { done: ledgers.filter(year => handoff?.final_backups[year.ledger_id]).length, total };
}

/** While it hands over its books, a main device has no lease, but it is heard with each part of them. */
function isKeeperSilent({ authority, devices }: ControlStore, now: number): boolean {
  const keeper = devices.find(({ device_id }) => isMainDevice(authority, device_id));
  return isLeaseExpired(authority, now) && Date.parse(keeper?.last_seen_at ?? '') < now - SILENT_MS;
}

/** How a move of the main device goes; empty unless there is one. */
export function moveStatusText(store: ControlStore, device: DeviceId, now: number): string {
  const { authority, devices } = store;
  if (!isMoving(authority)) return '';
  const targetId = authority.handoff?.target_device_id;
  const target = isMoveTarget(authority, device)
    ? 'this device'
    : devices.find(({ device_id }) => device_id === targetId)?.label || 'another device';
  const keeper = isMainDevice(authority, device)
    ? 'this device'
    : authority.primary_label || 'the main device';
  const lead = `Moving the main device to ${target}.`;

  const { done, total } = finalBackupProgress(store);
  if (total === 0) return `${lead} Waiting for ${keeper}'s final backups.`;
  if (done < total) {
    const years = total === 1 ? 'year' : 'years';
    const waiting = `${lead} Waiting for ${keeper}'s final backups: ${done} of ${total} ${years} in.`;
    if (isMainDevice(authority, device) || !isKeeperSilent(store, now)) return waiting;
    const wayOut = canManageStore(store)
      ? '. If it cannot come back, “Cancel the move” leads to the take-over'
      : '';
    return `${waiting} ${keeperName(authority, device)} does not answer${wayOut}.`;
  }
  if (isLeaseExpired(authority, now)) return `${lead} Final backups are in.`;
  const seconds = Math.ceil((Date.parse(authority.lease_expires_at) - now) / 1000);
  return `${lead} Final backups are in; ${keeper}'s access ends in ${seconds} s.`;
}
