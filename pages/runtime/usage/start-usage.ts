/*
 * Starts the reporting of usage: it waits briefly for the menu, gathers facts about host and
 * device, names the user and the open books, and only then attaches the client and the watchers.
 * From there on, account changes run `identify`, and runtime changes run `update`, which compares
 * the open store, ledger, mode and editing state with those last told. That comparison rests on
 * the module variable `last`, so repeated calls without a change tell nothing.
 */
import type { HostEnvironment } from '@zarvo/native-contract/bridge';
import type { ServiceEnvironment } from '@zarvo/native-contract/service-environment';
import { isRecord } from '@zarvo/values/record';
import {
  attachAnalytics,
  identifyUser,
  type Properties,
  setAnalyticsGroup,
  setAnalyticsProperties,
  track,
} from '../analytics/events';
import { UI_BUILD_ID } from '../company/version';
import { ACCOUNT_CHANGED, controlSession, loadStoreList } from '../control/control-account';
import { hostBridge } from '../host/bridges';
import { type ActiveSession, activeSession, onRuntimeChange } from '../session/active-session';
import { runtimeConfig } from '../session/runtime-config';
import { markedAt } from '../startup-marks';
import { reportScreens, watchShownErrors } from './screen-reports';
import { usageClient } from './usage-client';

interface UsageStart {
  receiver: string;
  environment: ServiceEnvironment;
  /** When the page began, by its own clock. */
  startedAt: number;
}

const MENU_PATIENCE_MS = 3_000;

/** Tells the receiver who uses what from now on, with all that has waited since the page's first moment. */
export async function startUsage({ receiver, environment, startedAt }: UsageStart): Promise<void> {
  // Null after three seconds without a ready menu; the start then goes on and its event simply
  // lacks `menu_ready_ms`.
  const menuReady = await markedAt('menu-ready', MENU_PATIENCE_MS);
  const host = await hostBridge()?.getEnvironment();
  setAnalyticsProperties({ environment, ...analyticsProperties(host) });
  const device = deviceFacts(host);
  const update = () => updateAnalyticsGroups(device, environment);
  const identify = () => {
    const account = controlSession();
    identifyUser(account && { id: account.userId, email: account.email });
    update();
  };
  // Run once by hand for the account and books that are already there; the two registrations
  // further down take care of later changes.
  identify();
  attachAnalytics(usageClient(receiver));
  // The two times have different zero points: `startup_ms` counts from `startedAt`,
  // `menu_ready_ms` from the time origin of the page's clock.
  track('app_started', {
    startup_ms: Math.round(performance.now() - startedAt),
    ...(menuReady !== null && { menu_ready_ms: Math.round(menuReady) }),
  });
  window.addEventListener(ACCOUNT_CHANGED, identify);
  onRuntimeChange(update);
  reportScreens();
  watchShownErrors();
}

/** What is known of this page and of what it runs on. */
function analyticsProperties(host: HostEnvironment | undefined): Properties {
  // In a plain browser there is no host, so both are undefined and each property falls back to
  // what the browser tells, or to null.
  const { build, system } = host ?? {};
  const browser = navigator as { deviceMemory?: number };
  const online = runtimeConfig().mode === 'snapshot_readonly' || runtimeConfig().mode === 'online_launcher';
  return {
    product: build?.product ?? (online ? 'online' : 'web'),
    platform: host?.platform ?? 'browser',
    app_version: build?.version ?? null,
    backend_commit: build?.commit ?? null,
    schema: build?.schema ?? null,
    ui_commit: UI_BUILD_ID,
    os: system?.os ?? null,
    os_version: system?.osVersion ?? null,
    arch: system?.arch ?? null,
    cpu: system?.cpu ?? null,
    runtime: system?.runtime ?? null,
    cpu_cores: system?.cores ?? navigator.hardwareConcurrency ?? null,
    memory_gb: system?.memoryGb ?? browser.deviceMemory ?? null,
  };
}

function deviceFacts(host: HostEnvironment | undefined): Properties {
  const { product, platform, app_version, os, os_version, cpu, memory_gb } = analyticsProperties(host);
  return { product, platform, app_version, os, os_version, cpu, memory_gb };
}

/**
 * What was told last. No real mode is empty, so the first update always passes the comparison,
 * even without a store.
 */
let last = { storeId: '', ledgerId: '', mode: '', editing: '' };

/** Whose books are open, on which device, and how they are edited. */
function updateAnalyticsGroups(device: Properties, environment: ServiceEnvironment): void {
  const config = runtimeConfig();
  const session = activeSession();
  const { storeId = '', ledgerId = '' } = session ?? config;
  const { mode } = config;
  const editing = editingStateOf(session);
  const before = last;
  // A new object each time, never a changed one: a device request that is still under way keeps
  // the old one to compare with.
  last = { storeId, ledgerId, mode, editing };
  if (editing !== before.editing) {
    // Only a move between two states is an event. From empty to 'online' just sets the property;
    // from 'online' to 'offline' sends one.
    if (editing && before.editing) track('editing_state', { state: editing, previous: before.editing });
    setAnalyticsProperties({ editing_state: editing || null });
  }
  // A change of editing alone ends here, so the store isn't described again and the device isn't
  // asked for.
  if (storeId === before.storeId && ledgerId === before.ledgerId && mode === before.mode) return;

  const store = storeRecord(storeId);
  const name = store.trade_name || config.businessName;
  const gstin = store.gstin || config.gstin;
  setAnalyticsProperties({
    runtime_mode: mode,
    store_id: storeId || null,
    store_name: (storeId && name) || null,
    ledger_id: ledgerId || null,
    device_id: null,
    device_name: null,
  });
  // Cleared until the host answers, so that events in between aren't counted for the device of the
  // former store.
  setAnalyticsGroup('device', null);
  // Unknown facts are left out rather than sent as empty texts.
  const known = {
    ...(name && { name }),
    ...(gstin && { gstin }),
    ...(store.place && { place: store.place }),
  };
  setAnalyticsGroup('store', storeId || null, { ...known, environment });
  if (!storeId) return;
  const asked = last;
  void hostBridge()
    ?.getDevice({ storeId })
    .then(found => {
      // Drops an answer that arrives after other books were opened. Fields are compared, not the
      // objects, since a change of editing alone also replaces `last` but leaves the device right.
      const isSame =
        last.storeId === asked.storeId && last.ledgerId === asked.ledgerId && last.mode === asked.mode;
      if (!found || !isSame) return;
      setAnalyticsGroup('device', found.id, { name: found.label, ...device, environment });
      setAnalyticsProperties({ device_id: found.id, device_name: found.label });
    })
    .catch(() => undefined);
}

/** How the books of this page are edited; empty where they aren't. */
export function editingStateOf(session: ActiveSession | null): string {
  if (session?.mode === 'managed_primary') {
    // Comes before the offline check: a session that is both replaced and offline is told as
    // 'replaced'.
    if (session.replaced) return 'replaced';
    return session.offline ? 'offline' : 'online';
  }
  if (session?.mode !== 'connected_primary') return '';
  // A missing `writeAllowed` counts as allowed, so only an explicit false means paused.
  return session.writeAllowed === false ? 'paused' : 'through_main';
}

function storeRecord(storeId: string): Record<'trade_name' | 'gstin' | 'place', string> {
  const stores = loadStoreList(controlSession()?.userId ?? '');
  // Without a list or a matching store every text comes out empty, and the caller falls back to
  // the name and `gstin` of the runtime configuration.
  const found = Array.isArray(stores)
    ? stores.find(store => isRecord(store) && store.store_id === storeId)
    : null;
  const text = (name: string) => (isRecord(found) && typeof found[name] === 'string' ? found[name] : '');
  return { trade_name: text('trade_name'), gstin: text('gstin'), place: text('place') };
}
