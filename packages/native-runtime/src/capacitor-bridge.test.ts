/*
 * Runs the bridge of a phone's page against `MemoryPhone`, which plays the phone's application,
 * its engine and the control service in memory. Most tests install the bridge on a fresh page and
 * call it as a page would, then look at what the plugin recorded. Jobs and news for the year are
 * laid into `service.answers`, and a replaced `service.control` imitates a lost connection or a
 * refusal. One test builds the `Controller` directly, because it needs a quicker beat than the
 * bridge sets.
 */
import type { HostBridge } from '@zarvo/native-contract/bridge';
import { expect, test, vi } from 'vitest';
import { MemoryPhone } from '../testing/memory-phone';
import { installCapacitorBridge } from './capacitor-bridge';
import { Controller } from './controller';
import { phoneHost } from './phone-host';

const YEAR = { storeId: 'store', ledgerId: 'year' };
const LOCAL = { ...YEAR, mode: 'local' as const };

/**
 * Installations are remembered per page object, so a test that wants a bridge of its own needs a
 * new page.
 */
function newPage() {
  const texts = new Map<string, string>();
  const localStorage = {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => void texts.set(key, text),
  };
  return { localStorage } as { localStorage: typeof localStorage; zarvo?: HostBridge };
}

async function openPhone(plugin = new MemoryPhone()) {
  const page = newPage();
  const bridge = await installCapacitorBridge({ platform: plugin.platform, plugin, page });
  if (!bridge) throw new Error('No bridge');
  return { plugin, page, bridge };
}

/** As another device sends it. */
const job = (id: string, method = 'POST') => ({
  ...{ id, method, epoch: 1, ledger_id: 'year', path: '/api/zarvo/accounting-vouchers' },
  actor: { name: 'Ravi', email: '', device: 'Office' },
});

test('a year opens on a phone, serves other devices, and comes back from its backup', async () => {
  const { plugin, bridge } = await openPhone();
  const saved = vi.fn();
  bridge.onForwardedSave(saved);
  const relayed = (...jobs: unknown[]) =>
    Object.assign(plugin.service.answers, { 'relay/year': [...jobs, null] });

  relayed(job('receipt'), job('list', 'GET'));
  expect(await bridge.openLedger(LOCAL)).toMatchObject({
    mode: 'managed_primary',
    apiBaseUrl: 'http://127.0.0.1:4100',
    headers: { 'X-Zarvo-Runtime-Secret': 'secret' },
  });
  // Exactly one call is expected: the GET job is answered as well, but changes nothing and so
  // isn't told.
  await expect.poll(() => saved.mock.calls).toMatchObject([[{ ...YEAR, kind: 'voucher', ids: ['receipt'] }]]);
  const answerTo = (id: string) =>
    plugin.posted.find(({ path }) => path.includes(`/relay/year/${id}?`))?.body;
  await expect.poll(() => answerTo('list')).toMatchObject({ status: 200 });

  const { id } = (await bridge.backup(YEAR)) as { id: string };
  // This save comes after the backup, so restoring has to lose it while `receipt` stays.
  relayed(job('mistake'));
  await expect.poll(() => plugin.books).toEqual(['opening', 'receipt', 'mistake']);
  await bridge.restore({ ...YEAR, backupId: id });
  // Restoring leaves the engine stopped; the year must be opened again before its books can be
  // read.
  expect(plugin.isRunning).toBe(false);
  await bridge.openLedger(LOCAL);
  expect(plugin.books).toEqual(['opening', 'receipt']);
  await bridge.closeLedger();
});

test('a phone that edits through the main device hears what others change there', async () => {
  const { plugin, bridge } = await openPhone();
  const { service } = plugin;
  // With another device as the main one, this phone can open the year only as connected to it.
  service.authority = { ...service.authority, primary_device_id: 'elsewhere', lease_valid: true };
  const heard = vi.fn();
  bridge.onBooksChanged?.(heard);
  const news = { at: 1, tables: ['places'] };
  Object.assign(service.answers, { 'changes/year': [news, null] });
  expect((await bridge.openLedger({ ...YEAR, mode: 'connected' })).mode).toBe('connected_primary');
  await expect.poll(() => heard.mock.calls).toEqual([[news]]);
  await bridge.closeLedger();
});

/**
 * Shaped like a failed call to the service: `code` carries the HTTP status and `data.reason` what
 * lies behind it.
 */
const refusal = (code: string, reason?: string) => Object.assign(new Error('No'), { code, data: { reason } });

// Only a refusal that the service itself gave reaches the engine. The lost connection has no code,
// so nothing is told.
test.each<[what: string, failure: Error, told: string[]]>([
  ['a removed device', refusal('HTTP_403', 'DEVICE_REMOVED'), ['engine authority {"refused":"removed"}']],
  ['an ended sign-in', refusal('HTTP_401'), ['engine authority {"refused":"refused"}']],
  ['a lost connection', new Error('Offline'), []],
])('the engine hears of %s', async (_what, failure, told) => {
  const plugin = new MemoryPhone();
  const host = phoneHost(plugin, await plugin.getEnvironment(), newPage().localStorage, () => undefined);
  const controller = new Controller(host, { beatEveryMs: 5 });
  await controller.openLedger(LOCAL);
  // Drops what opening the year has told the engine, so that only the effect of the failing beats
  // is compared.
  plugin.service.done.length = 0;
  let beats = 0;
  plugin.service.control = async () => {
    beats += 1;
    throw failure;
  };
  // Waiting for a third call shows that a failure doesn't end the beat, and gives the first ones
  // time to tell the engine; otherwise the empty list of the last row would prove little.
  await expect.poll(() => beats).toBeGreaterThan(2);
  // Each beat may tell the same refusal again, so repeats are folded before comparing.
  expect([...new Set(plugin.service.done)]).toEqual(told);
  await controller.closeLedger();
});

test('without a network a phone goes on with its own books, once it is signed in', async () => {
  const { plugin, bridge } = await openPhone();
  await bridge.openLedger(LOCAL);
  plugin.service.control = async () => {
    throw new Error('Offline');
  };
  // Being offline alone isn't enough: without a session the year stays shut, even though it was
  // opened here before.
  await expect(bridge.openLedger(LOCAL)).rejects.toThrow('Sign in to open these books.');
  await bridge.setSession({ token: 'token' });
  const session = await bridge.openLedger(LOCAL);
  expect(session.mode).toBe('managed_primary');
  // No lease could be had from the service, so the session names no expiry.
  expect(session.leaseExpiresAt).toBeUndefined();
  // An answer that refuses weighs more than silence: the same session no longer opens the books.
  plugin.service.control = async () => {
    throw refusal('HTTP_401');
  };
  await expect(bridge.openLedger(LOCAL)).rejects.toThrow('No');
});

test('a page has one bridge, and every listener hears the phone', async () => {
  const { plugin, page, bridge } = await openPhone();
  expect(await installCapacitorBridge({ platform: 'android', plugin, page })).toBe(bridge);
  expect(page.zarvo).toBe(bridge);
  // The property is defined without being writable, so assigning to it throws instead of replacing
  // the bridge.
  expect(() => Object.assign(page, { zarvo: null })).toThrow(TypeError);

  const heard = vi.fn();
  // This listener is added first and throws, which must not keep the next one from hearing.
  bridge.onOperationProgress(() => {
    throw new Error('A screen that failed');
  });
  const stop = bridge.onOperationProgress(heard);
  plugin.tell('progress', { ...YEAR, phase: 'downloading' });
  expect(heard).toHaveBeenCalledExactlyOnceWith({ ...YEAR, phase: 'downloading' });
  stop();
  plugin.tell('progress', { ...YEAR, phase: 'verifying' });
  expect(heard).toHaveBeenCalledOnce();
});

test('a start that fails can be tried again', async () => {
  const plugin = new MemoryPhone();
  const page = newPage();
  // Only the first call fails. The rejected installation is forgotten, or the second attempt would
  // get the same rejection back.
  vi.spyOn(plugin, 'getEnvironment').mockRejectedValueOnce(new Error('Not ready'));
  const install = () => installCapacitorBridge({ platform: 'android', plugin, page });
  await expect(install()).rejects.toThrow('Not ready');
  expect(await install()).toBe(page.zarvo);
});

test('what differs from phone to phone, and from a desktop', async () => {
  const { plugin, bridge } = await openPhone();
  expect(bridge.savedLogin).toBeDefined();
  // The login methods are added for Android alone, so on iOS they are absent rather than failing
  // when called.
  expect((await openPhone(new MemoryPhone('ios'))).bridge.savedLogin).toBeUndefined();
  expect(await installCapacitorBridge({ platform: 'web', plugin, page: newPage() })).toBeNull();
  expect(bridge.printers).toBeUndefined();
  expect(await bridge.getEnvironment()).toMatchObject({ deviceLabel: 'Phone', build: { version: '1.4.2' } });

  // The bridge passes on just the address and the output; the printer's name is dropped, as the
  // record below shows.
  await bridge.print({ url: 'http://127.0.0.1:4100/bill', output: 'printer', printer: 'HP' });
  await bridge.saveFile({ name: 'Stock: May.csv', data: 'YQ==' });
  // The name is checked before the plugin is called, so this file leaves no entry among the
  // outputs.
  await expect(bridge.saveFile({ name: 'virus.apk', data: 'YQ==' })).rejects.toThrow(
    'Only Excel, CSV and JSON',
  );
  expect(plugin.outputs).toEqual([
    { url: 'http://127.0.0.1:4100/bill', output: 'printer' },
    { name: 'Stock May.csv', mimeType: 'text/csv', data: 'YQ==' },
  ]);
});
