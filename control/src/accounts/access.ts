import { DEVICE_REMOVED, DEVICE_UNKNOWN } from '@zarvo/native-contract/control/devices';
import { DEVICE_ID_HEADER, DEVICE_SECRET_HEADER, headerOf } from '@zarvo/native-contract/headers';
import { row } from '@zarvo/service/database';
import type { HttpRequest } from '@zarvo/service/http-message';
import { Refusal } from '@zarvo/service/refusal';
import type { Control } from '../control';
import { matchesHash } from '../secrets';
import type { Account } from './accounts';
import { findDevice, type KnownDevice, noteDeviceUse } from './devices';
import { findSignIn, type SignIn } from './tokens';

// Who asks, and whether they may. A store that isn't the asker's own is answered like one that doesn't exist.

interface Member {
  signIn: SignIn;
  role: string;
  /** The device that the call was made as; empty when it carries none. */
  deviceId: string;
}

export function requireSignIn(control: Control, request: HttpRequest): SignIn {
  const [, token] = /^Bearer (\S{1,20000})$/.exec(request.headers.authorization ?? '') ?? [];
  const signIn = token && findSignIn(control, token);
  if (!signIn) throw new Refusal(401, 'Your sign-in has run out. Sign out, then sign in again.');
  return signIn;
}

export function requireMember(control: Control, request: HttpRequest, store: string): Member {
  const { signIn, role } = findMember(control, request, store);
  return { signIn, role, deviceId: checkDevice(control, request, store, signIn) };
}

/** Somebody who edits through the main device. */
export interface Sender {
  account: Account;
  /** The sender's device, where he says which one it is. */
  device: { id: string; label: string } | null;
}

/** Pages know their device without its secret: then it gives no right, but its name to the books' log. */
export function requireSender(control: Control, request: HttpRequest, store: string): Sender {
  const { signIn } = findMember(control, request, store);
  const device = findDevice(control, store, headerOf(request.headers, DEVICE_ID_HEADER) ?? '');
  if (device?.revoked) throw removed();
  if (device) noteDeviceUse(control, device, isProved(request, device) ? signIn : null);
  return { account: signIn.account, device };
}

function findMember(control: Control, request: HttpRequest, store: string): Omit<Member, 'deviceId'> {
  const signIn = requireSignIn(control, request);
  const member = row<{ role: string; lost: number }>(
    control.database,
    `SELECT role, EXISTS (SELECT 1 FROM lost_stores l WHERE l.sign_in = ? AND l.store = m.store) AS lost
       FROM members m WHERE m.account = ? AND m.store = ?`,
    signIn.id,
    signIn.account.id,
    store,
  );
  if (!member) throw new Refusal(404, 'There is no such company in this account.');
  if (member.lost) throw removed();
  return { signIn, role: member.role };
}

export function requireManager(control: Control, request: HttpRequest, store: string): Member {
  const member = requireMember(control, request, store);
  if (member.role === 'worker') throw new Refusal(403, 'Your account may not manage this company.');
  return member;
}

/**
 * The calling device's id. The engine and its installer know no account, so that a device's own credential is
 * enough for what devices do; an account that is named all the same must belong to the store.
 */
export function requireDevice(control: Control, request: HttpRequest, store: string): string {
  const deviceId = request.headers.authorization
    ? requireMember(control, request, store).deviceId
    : checkDevice(control, request, store, null);
  return deviceId || refuseWithoutDevice();
}

export function requireManagingDevice(control: Control, request: HttpRequest, store: string): string {
  return requireManager(control, request, store).deviceId || refuseWithoutDevice();
}

function checkDevice(control: Control, request: HttpRequest, store: string, signIn: SignIn | null): string {
  const id = headerOf(request.headers, DEVICE_ID_HEADER);
  if (!id) return '';
  const device = findDevice(control, store, id);
  if (!device || !isProved(request, device)) {
    throw new Refusal(404, 'This device is not registered with this company.', DEVICE_UNKNOWN);
  }
  if (device.revoked) throw removed();
  noteDeviceUse(control, device, signIn);
  return id;
}

function isProved(request: HttpRequest, { secretHash }: KnownDevice): boolean {
  return matchesHash(deviceSecret(request), secretHash);
}

export function deviceSecret({ headers }: HttpRequest): string {
  return headerOf(headers, DEVICE_SECRET_HEADER) ?? '';
}

function refuseWithoutDevice(): never {
  throw new Refusal(401, 'Register this device with the company first.');
}

function removed(): Refusal {
  return new Refusal(
    403,
    'This device was removed from the company. Sign out, then sign in again to add it back.',
    DEVICE_REMOVED,
  );
}
