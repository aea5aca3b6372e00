/*
 * Sets up a whole shop in one process: a control service, a line to it that can be cut, a main
 * device and an office that edits through it. The computers reach the service through the line,
 * while sign-up and the questions about authority go to it directly. The order counts: the counter
 * is registered, activated and opened as main device before its empty books are exchanged, and the
 * office connects only after that. Service and counter can be replaced while a test runs, so the
 * closures here read them anew at each use.
 */
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { ForwardedSave } from '@zarvo/native-contract/bridge';
import type { DatedTables } from '@zarvo/native-contract/dated-tables';
import { expect, onTestFinished, vi } from 'vitest';
import { type ControlServiceOptions, startControlService } from '../../control/src/service';
import { call } from '../../control/testing/client';
import { ownPort } from '../../control/testing/own-port';
import { signUp, temporaryFolder } from '../../control/testing/shop';
import { openComputer } from '../../desktop/testing/computer';
import { makeSampleBooks, SMALL_YEAR } from '../../engine/src/sample/sample-books';
import { BillPage } from '../../engine/testing/bill-page';
import { setApiBase } from '../../pages/runtime/books/api-base';
import { apiFetch } from '../../pages/runtime/books/books-client';
import { setActiveSession } from '../../pages/runtime/session/active-session';
import { CuttableLine } from './cuttable-line';

/**
 * The zeros come after the spread, or the small year's own counts would win. With no documents in
 * the books, a test finds only what it booked itself.
 */
const NO_DOCUMENTS = { ...SMALL_YEAR, bills: 0, vouchers: 0, goodsEntries: 0, adjustments: 0 };
/** These waits are short, so that what is lost shows soon. */
const RELAY_WAITS = { deliveryMs: 1500, engineMs: 3000, answerMs: 500, lostMs: 500 };
const RELAY_PAUSES = { afterFailureMs: 50, answerRetriesMs: [50, 100, 200, 400] };
const CHECK_EVERY_MS = 500;
const CHANGE_PAUSES = { betweenCallsMs: 50, afterFailureMs: 50, afterRefusalMs: 50 };

type Device = 'counter' | 'office' | 'godown';

export type TwoCounters = Awaited<ReturnType<typeof openTwoCounters>>;

/**
 * Opens a main device, "Counter", and "Office", which edits through it. This process is the office's page: what pages
 * use to reach the books reaches these.
 */
export async function openTwoCounters(options: Partial<ControlServiceOptions> = {}) {
  const dataFolder = await temporaryFolder();
  const port = await ownPort();
  // Folder and port stay the same over a restart, so the new service finds its data and the line
  // still leads to it. Options come last and can replace the waits.
  const startService = () => startControlService({ dataFolder, port, relayWaits: RELAY_WAITS, ...options });
  let service = await startService();
  // Reads `service` only at the end, so it closes the one that runs then. Vitest calls these in
  // reverse order: the computers stop first, then the line, then the service.
  onTestFinished(() => service.close());
  const { store: storeId, ledger: ledgerId, storeUrl, owner } = await signUp(service.origin);
  const token = owner.authorization?.replace('Bearer ', '') ?? '';
  const year = { storeId, ledgerId };
  const line = await CuttableLine.open(service.origin);
  onTestFinished(() => line.close());

  const saves: ForwardedSave[] = [];
  /** What each device's tabs were told to have changed. */
  const changes: [device: Device, news: DatedTables][] = [];
  // With the `userData` of an earlier start the same computer comes back; without it, a new one
  // with an empty folder is made.
  const start = async (device: Device, userData?: string) => {
    const computer = await openComputer({
      controlUrl: line.origin,
      token,
      userData: userData ?? (await temporaryFolder()),
      checkEveryMs: CHECK_EVERY_MS,
      relayPauses: RELAY_PAUSES,
      changePauses: CHANGE_PAUSES,
      onForwardedSave: save => saves.push(save),
      onBooksChanged: news => changes.push([device, news]),
    });
    // A computer that was restarted has been shut down before this runs, so `shutdown` has to bear
    // a second call.
    onTestFinished(() => computer.sessions.shutdown());
    return computer;
  };
  /** Has another computer of the shop take over from a main device that is gone. */
  const takeOver = async () => {
    const godown = await start('godown');
    const { id } = Object(await godown.call('registerDevice', { storeId, label: 'Godown' }));
    const readAuthority = async () => (await call('GET', `${storeUrl}/authority`, owner)).json;
    // The old main device keeps its right until the lease runs out, so a test that takes over
    // should pass a `leaseMs` well below these 20 seconds.
    await expect.poll(async () => (await readAuthority()).lease_valid, { timeout: 20_000 }).toBe(false);
    const ack_backups = { [ledgerId]: (await readAuthority()).last_verified_backup_id };
    // The shop goes on from the last verified backup; what was booked after it is given up, and
    // the request has to say so.
    const body = { device_id: id, ack_backups, acknowledge_data_loss: true };
    await godown.call('deviceAction', { storeId, action: 'recovery-activate', body });
    await openMain(godown);
    return godown;
  };
  const openMain = (computer: typeof counter) =>
    computer.sessions.openLedger('tab', { ...year, mode: 'local' });

  let counter = await start('counter');
  const { id } = Object(await counter.call('registerDevice', { storeId, label: 'Counter' }));
  const { last_verified_backup_id } = (await call('GET', `${storeUrl}/authority`, owner)).json;
  const body = { device_id: id, ack_backups: { [ledgerId]: last_verified_backup_id } };
  await counter.call('deviceAction', { storeId, action: 'activate', body });
  await openMain(counter);
  await counter.sessions.closeLedger('tab');
  await counter.sessions.shutdown();
  // Books with parties and items take the place of the empty ones.
  const file = join(counter.host.directory(year), 'data.db');
  // Ledger and computer are closed by now, so nothing holds the file. Without `force`, `rm` fails
  // on a missing file: the first opening has to have made it.
  await rm(file);
  const { masters, random } = makeSampleBooks(file, NO_DOCUMENTS);
  const restartCounter = async () => {
    await counter.sessions.shutdown();
    counter = await start('counter', counter.userData);
    await openMain(counter);
  };
  await restartCounter();

  const office = await start('office');
  await office.call('registerDevice', { storeId, label: 'Office' });
  const session = await office.sessions.openLedger('tab', { ...year, mode: 'connected' });
  const zarvo = { getDevice: (store: object) => office.call('getDevice', store) };
  // Node has no window, but the pages' code asks one for the device and listens to its events. The
  // office answers for the device.
  vi.stubGlobal('window', Object.assign(new EventTarget(), { zarvo }));
  onTestFinished(() => void vi.unstubAllGlobals());
  // Base and session are kept by modules, so they hold for the whole process: one shop at a time
  // can be the page's.
  setApiBase(session.apiBaseUrl);
  setActiveSession(session);
  // 'outward-invoice' becomes '/api/zarvo/outward-invoice'; a path that starts with a slash stays
  // as it is.
  const fullPath = (path: string) => (path.startsWith('/') ? path : `/api/zarvo/${path}`);
  const books = {
    read: (path: string) => apiFetch(fullPath(path)),
    write: (method: string, path: string, body?: unknown) => apiFetch(fullPath(path), { method, body }),
  };

  return {
    year,
    line,
    office,
    saves,
    changes,
    // A getter, since a restart puts another service in place; a plain property would keep the
    // closed one. The same holds for `counter`: whoever takes it out of the shop keeps the
    // computer of that moment.
    get control() {
      return service.control;
    },
    page: new BillPage(books, masters, random),
    get counter() {
      return counter;
    },
    restartCounter,
    takeOver,
    async restartService() {
      // The old service has to let go of the port before the new one can listen on it.
      await service.close();
      service = await startService();
    },
  };
}
