import { queryOptions } from '@tanstack/react-query';
import type { ControlAccount, HostBridge, HostEnvironment, StoreDevice } from '@zarvo/native-contract/bridge';
import { readAuthority } from '@zarvo/native-contract/control/authority';
import { DEVICE_REMOVED } from '@zarvo/native-contract/control/devices';
import type { ControlStore } from '@zarvo/native-contract/control/stores';
import { startStopwatch } from '@zarvo/values/stopwatch';
import { queryClient } from '~/runtime/books/query-cache';
import { loadStoreList, saveStoreList } from '~/runtime/control/control-account';
import { fetchStores } from '~/runtime/control/control-client';
import { ControlServiceError, callControl } from '~/runtime/control/control-request';
import { isMoving } from '../main-device';

export const STORES = 'control-stores';
export const DEVICE_IDS = 'control-device-ids';

const STORES_EVERY_MS = 15_000;
/** How often the companies are asked for during a move. Nobody can edit meanwhile, and the user watches every step. */
const MOVING_EVERY_MS = 3_000;

/** The time at which the service last answered. */
let answered = { at: Date.now(), since: startStopwatch() };

/**
 * The present time, counted on from the last answer: a lease ends by it although no new answer comes, and whatever the
 * clock is set to meanwhile.
 */
export function timeByAnswer(): number {
  return answered.at + answered.since();
}

interface StoreList {
  stores: ControlStore[];
  /** The service could not be reached, and this is the list of the last time. */
  offline: boolean;
}

export function environmentQuery(bridge: HostBridge | null) {
  return queryOptions({
    queryKey: ['control-environment'],
    queryFn: async () => (await bridge?.getEnvironment()) ?? null,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: Number.POSITIVE_INFINITY,
    retry: false,
  });
}

/** The address of the control service, without a "/" at its end; empty until it is known. */
export function controlBase(environment: HostEnvironment | null | undefined): string {
  return (environment?.controlUrl ?? '').replace(/\/$/, '');
}

export function storesQuery(account: ControlAccount | null, base: string) {
  return queryOptions({
    queryKey: [STORES, account?.userId ?? '', base],
    queryFn: (): Promise<StoreList> | StoreList =>
      account ? readStores(base, account) : { stores: [], offline: false },
    enabled: account !== null && base !== '',
    refetchInterval: ({ state }) =>
      state.data?.stores.some(({ authority }) => isMoving(authority)) ? MOVING_EVERY_MS : STORES_EVERY_MS,
    retry: (failures, error) => failures < 1 && !isSignInExpired(error),
  });
}

/** This device as each company knows it. */
export function deviceIdsQuery(bridge: HostBridge | null, list: StoreList | undefined) {
  const storeIds = (list?.stores ?? []).map(store => store.store_id);
  return queryOptions({
    queryKey: [DEVICE_IDS, storeIds.join()],
    queryFn: async (): Promise<Record<string, StoreDevice | null>> =>
      Object.fromEntries(
        await Promise.all(
          storeIds.map(async storeId => [
            storeId,
            (await bridge?.getDevice({ storeId }).catch(() => null)) ?? null,
          ]),
        ),
      ),
    enabled: bridge !== null && list !== undefined,
    staleTime: Number.POSITIVE_INFINITY,
  });
}

/**
 * Asks whether this device was removed from a company that it knows. The company is then missing among the account's,
 * until somebody signs in anew.
 */
export function removalQuery(account: ControlAccount | null, base: string, missingStore: string) {
  return queryOptions({
    queryKey: ['control-removal', account?.token ?? '', missingStore],
    queryFn: async () => {
      try {
        await callControl(base, readAuthority, {
          token: account?.token ?? '',
          parameters: { store: missingStore },
        });
        return false;
      } catch (error) {
        if (error instanceof ControlServiceError && error.code === DEVICE_REMOVED) return true;
        throw error;
      }
    },
    retry: false,
    enabled: account !== null && missingStore !== '',
  });
}

export function isSignInExpired(error: unknown): boolean {
  return error instanceof ControlServiceError && error.status === 401;
}

export function refreshStores(): Promise<void> {
  return queryClient.invalidateQueries({ queryKey: [STORES] });
}

async function readStores(base: string, { token, userId }: ControlAccount): Promise<StoreList> {
  try {
    const stores = await fetchStores(base, token);
    answered = { at: Date.now(), since: startStopwatch() };
    saveStoreList(userId, stores);
    return { stores, offline: false };
  } catch (error) {
    const kept = loadStoreList(userId);
    if (!(error instanceof ControlServiceError) || error.status !== 0 || !isStoreList(kept)) throw error;
    return { stores: kept, offline: true };
  }
}

function isStoreList(value: unknown): value is ControlStore[] {
  return Array.isArray(value) && value.every(store => store?.store_id && store.authority && store.ledgers);
}
