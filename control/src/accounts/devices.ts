import { MAIN_DEVICE_AT_WORK, type NewDevice } from '@zarvo/native-contract/control/devices';
import type { ControlDevice } from '@zarvo/native-contract/control/stores';
import { commitUnsynced, row, run, value, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { type Control, inOneStep, timeText } from '../control';
import { newId, newSecret, secretHash } from '../secrets';
import { holdsLease, readStore } from '../stores';
import { WITH_DEVICE } from './accounts';
import type { SignIn } from './tokens';

/** How exactly "last used" is kept: a write to the disk at every call would cost more than it tells. */
const USE_NOTED_EVERY_MS = 60_000;

export interface KnownDevice {
  id: string;
  label: string;
  secretHash: Buffer;
  revoked: boolean;
  lastSeenAt: string;
}

export function registerDevice(control: Control, store: string, label: string, signIn: SignIn): NewDevice {
  const device = { device_id: newId(), label, device_secret: newSecret() };
  const now = timeText(control);
  inOneStep(control, () => {
    run(
      control.database,
      `INSERT INTO devices (id, store, label, secret_hash, created_at, last_seen_at) VALUES (?, ?, ?, ?, ?, ?)`,
      device.device_id,
      store,
      label,
      secretHash(device.device_secret),
      now,
      now,
    );
    linkSignIn(control, device.device_id, signIn);
  });
  return device;
}

/**
 * A computer that has lost what it proves itself with is the main device all the same. One sign-in is one computer; any
 * other may be a copy of it, and waits until the main device would have been heard. Nobody waits for one that was put
 * out of the company.
 */
export function renewDevice(control: Control, storeId: string, id: string, signIn: SignIn): NewDevice {
  return inOneStep(control, () => {
    const store = readStore(control, storeId);
    const device = findDevice(control, storeId, id);
    if (!device || id !== store.primaryDevice) throw unknownDevice();
    const isSameComputer = usesSignIn(control, id, signIn);
    if (!isSameComputer && holdsLease(control, store) && !isPutOut(control, device.id)) {
      throw new Refusal(
        409,
        'The main device of this company may be at work. Try again in a minute.',
        MAIN_DEVICE_AT_WORK,
      );
    }
    const device_secret = newSecret();
    run(control.database, 'UPDATE devices SET secret_hash = ? WHERE id = ?', secretHash(device_secret), id);
    if (!isSameComputer) linkSignIn(control, id, signIn);
    untieOthers(control, id, signIn);
    return { device_id: id, label: device.label, device_secret };
  });
}

export function findDevice(control: Control, store: string, id: string): KnownDevice | null {
  const found = row<{ label: string; secret_hash: Buffer; revoked: number; last_seen_at: string }>(
    control.database,
    'SELECT label, secret_hash, revoked, last_seen_at FROM devices WHERE id = ? AND store = ?',
    id,
    store,
  );
  if (!found) return null;
  return {
    id,
    label: found.label,
    secretHash: found.secret_hash,
    revoked: found.revoked === 1,
    lastSeenAt: found.last_seen_at,
  };
}

/**
 * Removing a device must end the sign-ins that it uses, so these are kept with it. A sign-in is named only where the
 * device has shown its secret: a new password ends all that belong to none.
 */
export function noteDeviceUse(control: Control, device: KnownDevice, signIn: SignIn | null): void {
  if (signIn && !usesSignIn(control, device.id, signIn)) linkSignIn(control, device.id, signIn);
  if (device.lastSeenAt > timeText(control, -USE_NOTED_EVERY_MS)) return;
  commitUnsynced(control.database, () =>
    run(control.database, 'UPDATE devices SET last_seen_at = ? WHERE id = ?', timeText(control), device.id),
  );
}

export function labelDevice(control: Control, store: string, id: string, label: string): ControlDevice {
  const device = row<Omit<ControlDevice, 'revoked'> & { revoked: number }>(
    control.database,
    `UPDATE devices SET label = ? WHERE id = ? AND store = ?
       RETURNING id AS device_id, label, revoked, created_at, last_seen_at`,
    label,
    id,
    store,
  );
  if (!device) throw unknownDevice();
  return { ...device, revoked: device.revoked === 1 };
}

/**
 * Pages register a revoked device again by themselves, so its present sign-ins lose the store as well; only a new
 * one adds it back. The sign-in that removes it is evidently in other hands. A computer that has registered several
 * times goes as a whole: a device's own credential opens the backups without any sign-in.
 */
export function removeDevice(control: Control, store: string, id: string, remover: SignIn): void {
  inOneStep(control, () => {
    if (!findDevice(control, store, id)) throw unknownDevice();
    const keeper = row(
      control.database,
      'SELECT 1 FROM stores WHERE id = ? AND ? IN (primary_device, handoff_target)',
      store,
      id,
    );
    if (keeper) {
      throw new Refusal(409, 'This is the main device. Make another one the main device first.');
    }
    run(control.database, 'UPDATE devices SET revoked = 1 WHERE id = ?', id);
    run(
      control.database,
      `INSERT OR IGNORE INTO lost_stores (sign_in, store)
         SELECT sign_in, ? FROM device_sign_ins WHERE device = ? AND sign_in <> ?`,
      store,
      id,
      remover.id,
    );
    run(
      control.database,
      `UPDATE devices SET revoked = 1
         WHERE store = @store AND id IN (SELECT device FROM device_sign_ins)
           AND id NOT IN (SELECT device FROM device_sign_ins
             WHERE sign_in NOT IN (SELECT sign_in FROM lost_stores WHERE store = @store))
           AND NOT EXISTS (SELECT 1 FROM stores WHERE stores.id = @store AND devices.id IN (primary_device, handoff_target))`,
      { store },
    );
  });
}

function usesSignIn(control: Control, device: string, signIn: SignIn): boolean {
  return Boolean(
    row(
      control.database,
      'SELECT 1 FROM device_sign_ins WHERE device = ? AND sign_in = ?',
      device,
      signIn.id,
    ),
  );
}

/** Whether all sign-ins that use the device have lost its company. */
function isPutOut(control: Control, device: string): boolean {
  const isLost = '(sign_in, store) IN (SELECT sign_in, store FROM lost_stores)';
  return Boolean(
    value(
      control.database,
      `SELECT min(${isLost}) FROM device_sign_ins JOIN devices ON devices.id = device WHERE device = ?`,
      device,
    ),
  );
}

/** Whoever else used the device had its old secret. */
function untieOthers(control: Control, device: string, signIn: SignIn): void {
  const others = values(
    control.database,
    'DELETE FROM device_sign_ins WHERE device = ? AND sign_in <> ? RETURNING sign_in',
    device,
    signIn.id,
  );
  run(
    control.database,
    `DELETE FROM sign_ins
       WHERE needs_device = 1 AND id IN (SELECT value FROM json_each(?)) AND id NOT IN (${WITH_DEVICE})`,
    JSON.stringify(others),
  );
}

function linkSignIn(control: Control, device: string, signIn: SignIn): void {
  run(control.database, 'INSERT INTO device_sign_ins (device, sign_in) VALUES (?, ?)', device, signIn.id);
}

function unknownDevice(): Refusal {
  return new Refusal(404, 'There is no such device in this company.');
}
