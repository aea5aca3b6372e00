import type { HostBridge } from '@zarvo/native-contract/bridge';
import { useSyncExternalStore } from 'react';
import { queryClient } from '~/runtime/books/query-cache';
import { forgetDevice } from '~/runtime/books/write-headers';
import { ChangeListeners } from '~/runtime/change-listeners';
import { actionErrorMessage } from '../action-state';
import { DEVICE_IDS, STORES } from './store-queries';

type Registration = { kind: 'running' } | { kind: 'failed'; reason: string };

/**
 * The registrations of this device, by user and company. They outlive the screens, so that it never registers twice at
 * a time.
 */
let registrations: ReadonlyMap<string, Registration> = new Map();
const listeners = new ChangeListeners();

export function useRegistrations(): ReadonlyMap<string, Registration> {
  return useSyncExternalStore(listeners.subscribe, current, current);
}

export function registrationKey(userId: string, storeId: string): string {
  return `${userId}/${storeId}`;
}

/** Registers the device, unless the same registration runs or has failed. */
export async function registerOnce(
  bridge: HostBridge,
  key: string,
  device: Parameters<HostBridge['registerDevice']>[0],
): Promise<void> {
  if (registrations.has(key)) return;
  change(key, { kind: 'running' });
  let failure: Registration | null = null;
  try {
    await bridge.registerDevice(device);
    forgetDevice(device.storeId);
    // The new id is waited for: until it is known, the company would look unregistered and begin again.
    await queryClient.invalidateQueries({ queryKey: [DEVICE_IDS] });
  } catch (error) {
    failure = { kind: 'failed', reason: actionErrorMessage(error) };
  }
  change(key, failure);
  void queryClient.invalidateQueries({ queryKey: [STORES] });
}

export function forgetFailedRegistration(key: string): void {
  if (registrations.get(key)?.kind === 'failed') change(key, null);
}

function change(key: string, registration: Registration | null): void {
  const next = new Map(registrations);
  if (registration) next.set(key, registration);
  else next.delete(key);
  registrations = next;
  listeners.tell();
}

function current(): ReadonlyMap<string, Registration> {
  return registrations;
}
