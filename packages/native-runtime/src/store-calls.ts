import type { Authority, RememberedAuthority } from '@zarvo/native-contract/authority';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import * as authorityCalls from '@zarvo/native-contract/control/authority';
import { readBackup as readBackupCall } from '@zarvo/native-contract/control/backups';
import { tellClosing as tellClosingCall } from '@zarvo/native-contract/control/relay';
import type { Endpoint } from '@zarvo/native-contract/endpoint';
import { isIdentifier } from '@zarvo/native-contract/identifier';
import { fillPath, withQuery } from '@zarvo/native-contract/request-address';
import type { ControlCall, NativeHost } from './native-host';

// What the controller asks of the control service about a store.

type Asker = 'account' | 'device';

export function requireIdentifier(value: unknown): string {
  if (isIdentifier(value)) return value;
  throw new Error('Invalid business or ledger identifier');
}

/** Each answer is also kept, so that this device can open its own books without the network. */
export async function readAuthority(
  host: NativeHost,
  storeId: string,
  asker: Asker,
  signal?: AbortSignal,
): Promise<Authority> {
  const authority = await ask(host, authorityCalls.readAuthority, {
    parameters: { store: storeId },
    ...(asker === 'device' && { deviceStore: storeId }),
    ...(signal && { signal }),
  });
  const { epoch, primary_device_id, status } = authority;
  await host.rememberAuthority?.(storeId, { epoch, primary_device_id, status }).catch(() => undefined);
  return authority;
}

/** Whether this device keeps the store's books. */
export async function isMainDevice(
  host: NativeHost,
  storeId: string,
  { primary_device_id }: Pick<Authority, 'primary_device_id'>,
): Promise<boolean> {
  const device = await host.getDevice(storeId);
  return device !== null && device.id === primary_device_id;
}

/** The store's authority as this device last heard it, where it was the main device then. */
export async function ownAuthority(host: NativeHost, storeId: string): Promise<RememberedAuthority | null> {
  const remembered = await host.rememberedAuthority?.(storeId);
  const isOurs =
    remembered?.status === 'active' &&
    remembered.epoch >= 1 &&
    (await isMainDevice(host, storeId, remembered));
  return isOurs ? remembered : null;
}

export function renewLease(host: NativeHost, storeId: string, epoch: number): Promise<Authority> {
  return askAsDevice(host, authorityCalls.renewLease, storeId, { epoch });
}

/** Lets the store's other devices know at once, whose pages would find out a minute later. */
export function tellClosing(
  host: NativeHost,
  storeId: string,
  epoch: number,
  signal: AbortSignal,
): Promise<void> {
  return ask(host, tellClosingCall, {
    parameters: { store: storeId },
    query: { epoch: String(epoch) },
    deviceStore: storeId,
    signal,
  });
}

export function askAsDevice<Answer>(
  host: NativeHost,
  endpoint: Called<Answer>,
  storeId: string,
  body: object,
): Promise<Answer> {
  return ask(host, endpoint, { parameters: { store: storeId }, body, deviceStore: storeId });
}

/** "latest" in place of an id gives the year's newest backup. */
export function readBackup(
  host: NativeHost,
  { storeId, ledgerId }: { storeId: string; ledgerId: string | undefined },
  backup: string,
): Promise<BackupRecord> {
  return ask(host, readBackupCall, {
    parameters: { store: storeId, backup },
    ...(ledgerId !== undefined && { query: { ledger_id: requireIdentifier(ledgerId) } }),
    deviceStore: storeId,
  });
}

type Called<Answer> = Pick<Endpoint<string, unknown, unknown, Answer>, 'method' | 'path' | 'answer'>;

interface StoreCall extends ControlCall {
  parameters: Record<string, string>;
  query?: Record<string, string>;
}

async function ask<Answer>(
  host: NativeHost,
  { method, path }: Called<Answer>,
  { parameters, query, ...call }: StoreCall,
): Promise<Answer> {
  for (const value of Object.values(parameters)) requireIdentifier(value);
  return host.control(withQuery(fillPath(path, parameters), query), { method, ...call });
}
