/*
 * Joins the account's session, the host's environment, the list of companies and this device's ids
 * into one object for the pages. The queries build on each other: the environment gives the base,
 * base and session give the list, and the list goes into the query for the ids. Once they have
 * answered, one effect renews the sign-in and another registers this device where it has no id or
 * a revoked one. The functions in the result read the values of the render that made them, so a
 * page should take them anew at each render.
 */
import { useQuery } from '@tanstack/react-query';
import type { ControlAccount, HostBridge, StoreDevice } from '@zarvo/native-contract/bridge';
import type { NativeBuild } from '@zarvo/native-contract/build-record';
import type { ControlStore } from '@zarvo/native-contract/control/stores';
import { useEffect } from 'react';
import { queryClient } from '~/runtime/books/query-cache';
import { hostBridge } from '~/runtime/host/bridges';
import { useActiveSession } from '~/runtime/session/active-session';
import { actionErrorMessage } from './action-state';
import { useControlSession } from './control-session';
import {
  forgetFailedRegistration,
  registerOnce,
  registrationKey,
  useRegistrations,
} from './directory/device-registration';
import { autoSessionRenewal } from './directory/session-renewal';
import {
  controlBase,
  DEVICE_IDS,
  deviceIdsQuery,
  environmentQuery,
  isSignInExpired,
  refreshStores,
  removalQuery,
  storesQuery,
  timeByAnswer,
} from './directory/store-queries';
import type { DecisionInput } from './open-decision';
import { rememberedLauncherStore } from './remembered';
import type { SignInNeed } from './sign-in-need';
import { todayIst, yearForDate } from './years';

/** The companies of the signed-in account, and this device's place in them. */
export interface StoreDirectory {
  /** The host that opens books on this device; none in a browser. */
  bridge: HostBridge | null;
  native: boolean;
  session: ControlAccount | null;
  /** The address of the control service, without a "/" at its end; empty until it is known. */
  base: string;
  deviceLabel: string;
  build: NativeBuild | null;
  stores: readonly ControlStore[];
  /** The time of the list of companies; where none has come, it is counted on from the service's last answer. */
  now: number;
  /** The service can't be reached: these are the companies of the last time. */
  offline: boolean;
  /**
   * True while a signed-in user waits for the base, the list or the answer about a removal. An
   * error ends the waiting, so that it can be shown.
   */
  loading: boolean;
  error: string;
  /** Why only signing in anew helps; null where nothing needs that. */
  signInNeed: SignInNeed | null;
  registerError: (store: ControlStore) => string;
  retryRegistration: (store: ControlStore) => void;
  /**
   * Null also while the ids are still being read, so null alone does not mean that this device is
   * unregistered; checking tells the two apart.
   */
  deviceFor: (store: ControlStore) => StoreDevice | null;
  checking: (store: ControlStore) => boolean;
  registering: (store: ControlStore) => boolean;
  /** Everything that the decisions about a year need to know; without an id it is the current year. */
  input: (store: ControlStore, ledgerId?: string) => DecisionInput;
  refresh: () => Promise<void>;
}

export function useStoreDirectory(): StoreDirectory {
  const bridge = hostBridge();
  const native = bridge !== null;
  const session = useControlSession();
  const environment = useQuery(environmentQuery(bridge));
  const base = controlBase(environment.data);
  const deviceLabel = environment.data?.deviceLabel ?? '';
  const list = useQuery(storesQuery(session, base));
  const { stores = [], offline = false } = list.data ?? {};
  const devices = useQuery(deviceIdsQuery(bridge, list.data)).data;
  const registrations = useRegistrations();
  // An empty storeId falls through to the remembered company too, which is why this is not "??".
  const worksIn = useActiveSession()?.storeId || rememberedLauncherStore();
  // Only a fresh list can show that a company is gone; an offline one may be old. An account
  // without companies counts as missing it as well, since every() is true of an empty list.
  const isMissing = list.isSuccess && !offline && stores.every(({ store_id }) => store_id !== worksIn);
  const removal = useQuery(removalQuery(session, base, isMissing ? worksIn : ''));

  const { dataUpdatedAt } = list;
  // The time of the list is among the dependencies, so the renewal is tried again after each new
  // list. It is 0 until the first one has come.
  useEffect(() => {
    if (dataUpdatedAt && !offline && session) void autoSessionRenewal(bridge, base, session);
  }, [dataUpdatedAt, offline, bridge, base, session]);

  const keyOf = (store: ControlStore) => registrationKey(session?.userId ?? '', store.store_id);
  const deviceFor = (store: ControlStore) => devices?.[store.store_id] ?? null;
  // Nothing is wanted until both the ids and the label are known, or a device that has its id
  // already would be registered again. With the id "shop-pc", a company is wanted if its devices
  // hold "shop-pc" as revoked, but not if they don't mention it.
  const wanted = stores.filter(store => {
    if (!devices || !deviceLabel) return false;
    const id = deviceFor(store)?.id;
    return !id || store.devices.some(device => device.revoked && device.device_id === id);
  });
  // Without a dependency list this runs after every render, so it relies on registerOnce to pass
  // over a key that it has already dealt with.
  useEffect(() => {
    if (!bridge || offline) return;
    for (const store of wanted) {
      // A wanted company that has an id has a revoked one, which is to be replaced.
      const device = { storeId: store.store_id, label: deviceLabel, replace: deviceFor(store) !== null };
      void registerOnce(bridge, keyOf(store), device);
    }
  });

  // A recorded registration decides by itself: a failed one is not running, though the company is
  // still wanted. Without a record, a wanted company counts as registering already, which covers
  // the render before the effect has run.
  const registering = (store: ControlStore) => {
    const registration = registrations.get(keyOf(store));
    if (registration) return registration.kind === 'running';
    return !offline && wanted.includes(store);
  };
  const checking = (store: ControlStore) => native && (!devices || registering(store));
  // After an error the query may still hold an older list, whose time would be too early for
  // judging leases and years.
  const now = list.isError || offline || !dataUpdatedAt ? timeByAnswer() : dataUpdatedAt;
  const error = directoryError(environment.isError, list.error);

  return {
    bridge,
    native,
    session,
    base,
    deviceLabel,
    build: environment.data?.build ?? null,
    stores,
    now,
    offline,
    loading: session !== null && !error && (base === '' || list.isPending || removal.isLoading),
    error,
    signInNeed: isSignInExpired(list.error) ? 'expired' : removal.data ? 'removed' : null,
    registerError: store => {
      const registration = registrations.get(keyOf(store));
      return registration?.kind === 'failed' ? registration.reason : '';
    },
    // This only drops the failure. The effect above registers again at the next render, because
    // the company is still wanted.
    retryRegistration: store => forgetFailedRegistration(keyOf(store)),
    deviceFor,
    checking,
    registering,
    // An id that fits no year of the company is treated like a missing one: the year of today's
    // date in India is taken.
    input: (store, ledgerId) => ({
      store,
      ledger:
        store.ledgers.find(year => year.ledger_id === ledgerId) ?? yearForDate(store.ledgers, todayIst(now)),
      deviceId: deviceFor(store)?.id ?? null,
      native,
      now,
      checking: checking(store),
    }),
    // The list comes first because the query for the ids is built from it. The key has one part
    // only, so it matches each cached query that begins with it.
    refresh: async () => {
      await refreshStores();
      await queryClient.invalidateQueries({ queryKey: [DEVICE_IDS] });
    },
  };
}

/**
 * The environment is judged first, since without it there is no base to ask for the list.
 */
function directoryError(noEnvironment: boolean, failure: Error | null): string {
  if (noEnvironment) return 'Unable to read the device environment.';
  if (!failure) return '';
  if (isSignInExpired(failure)) return 'Your sign-in has run out. Sign out, then sign in again.';
  return actionErrorMessage(failure);
}
