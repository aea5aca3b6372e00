/*
 * Builds the columns of the device grid for one store and one moment, and decides which devices
 * may be removed. The time is handed in and not read from the clock, so all cells are measured
 * against the same now.
 */
import type { ControlDevice, ControlStore } from '@zarvo/native-contract/control/stores';
import type { ReportGridColumn } from '~/kit/grid/column';
import {
  canManageStore,
  deviceRoleText,
  isKeeperOnline,
  isMainDevice,
  isMoveTarget,
  isMoving,
  LEASE_MARGIN_MS,
} from '../main-device';
import { formatIstDate, seenAgo } from '../years';

export function deviceColumns(
  store: ControlStore,
  deviceId: string | null,
  now: number,
): ReportGridColumn<ControlDevice>[] {
  // Joins the others only when at least one device has a created_at; a store without such dates
  // gets three columns, not four.
  const added: ReportGridColumn<ControlDevice> = {
    key: 'added',
    title: 'Added',
    width: '8rem',
    phoneLate: true,
    cell: device => formatIstDate(device.created_at),
  };
  return [
    { key: 'name', title: 'Name', width: 'minmax(12rem, 2fr)', cell: device => device.label },
    {
      key: 'used',
      title: 'Last used',
      width: 'minmax(8rem, 1fr)',
      cell: device => lastUsed(store, device, now),
    },
    {
      key: 'role',
      title: 'Role',
      width: 'minmax(12rem, 1fr)',
      cell: device => deviceRoleText(store, device, deviceId),
    },
    ...(store.devices.some(device => device.created_at) ? [added] : []),
  ];
}

/** When the device was last used: "online", "12 min ago" or a date; empty when nobody knows. */
function lastUsed({ authority }: ControlStore, device: ControlDevice, now: number): string {
  const main = isMainDevice(authority, device.device_id);
  if (main && isKeeperOnline(authority, now)) return 'online';
  // For the main device the lease end less the margin counts as a second sighting, and the later
  // one wins: 10:00 and 10:05 give 10:05. NaN stands for a time that is absent or unreadable and
  // is filtered out, since Math.max would return NaN with it.
  const lease = main ? Date.parse(authority.lease_expires_at) - LEASE_MARGIN_MS : Number.NaN;
  const times = [Date.parse(device.last_seen_at), lease].filter(time => !Number.isNaN(time));
  return times.length ? seenAgo(Math.max(...times), now).replace(/^seen /, '') : '';
}

/** Whether a device can be removed: neither this one can, nor the one with the books, nor the one that gets them. */
export function canRemoveDevice(
  store: ControlStore,
  { device_id }: ControlDevice,
  here: string | null,
): boolean {
  const { authority } = store;
  // Being the target blocks a removal only while the move is under way.
  const getsBooks = isMoving(authority) && isMoveTarget(authority, device_id);
  return canManageStore(store) && device_id !== here && !isMainDevice(authority, device_id) && !getsBooks;
}
