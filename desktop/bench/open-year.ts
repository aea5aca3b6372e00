/*
 * Times the opening of a year on a main device whose books are those of a large shop. A control
 * service and a computer run in one temporary folder; the new company's device is registered and
 * activated, and its year is opened once so that its books exist. Those are then swapped for
 * sample books, and the year is opened and closed in rounds, of which the median and the slowest
 * are printed.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startControlService } from '../../control/src/service';
import { call } from '../../control/testing/client';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { openComputer } from '../testing/computer';

// How long a main device takes from the call to a ready engine, with the books of a large shop installed.

const ROUNDS = 7;
/**
 * Only printed beside the result; a slower run doesn't fail.
 */
const LIMIT_MS = 1000;
const PASSWORD = 'a password for this run';

const folder = await mkdtemp(join(tmpdir(), 'zarvo-bench-'));
const service = await startControlService({ dataFolder: join(folder, 'control') });
const { storeId, ledgerId, token, backupId } = await signUp(service.origin);
const computer = await openComputer({
  controlUrl: service.origin,
  token,
  userData: join(folder, 'computer'),
  backgroundTasks: false,
});
const { sessions } = computer;
try {
  const year = { storeId, ledgerId, mode: 'local' as const };
  await computer.call('registerDevice', { storeId, label: 'Counter' });
  const device = await computer.host.getDevice(storeId);
  // Activation names the backup that the device acknowledges for the ledger, which is why signUp
  // asks for the last verified one.
  const body = { device_id: device?.id, ack_backups: { [ledgerId]: backupId } };
  await computer.call('deviceAction', { storeId, action: 'activate', body });
  // This opening isn't timed. It must come before the swap, since removing the books below fails
  // if there are none.
  await sessions.openLedger('tab', year);
  await closeYears();

  console.log('Making the books of a large shop…\n');
  const books = join(computer.host.directory(year), 'data.db');
  await rm(books);
  makeSampleBooks(books, FULL_YEAR);
  const spans: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    // The clock covers the opening alone; closing comes after the span is taken, and makes the
    // next round start without an open year.
    const start = performance.now();
    await sessions.openLedger('tab', year);
    spans.push(performance.now() - start);
    await closeYears();
  }
  spans.sort((one, other) => one - other);
  // With 7 rounds the median is at index 3, the fourth of the sorted spans.
  const [median = 0, slowest = 0] = [spans[Math.floor(ROUNDS / 2)], spans.at(-1)];
  console.log(
    `year opened  ${median.toFixed(0)} ms, slowest ${slowest.toFixed(0)} ms (limit ${LIMIT_MS} ms)`,
  );
} finally {
  // The engines stop first, then the service they talk to, and only then does the folder with the
  // files of both go.
  await sessions.shutdown();
  await service.close();
  await rm(folder, { recursive: true, force: true });
}

/** Closes all open years. Only a change of the account does so on a main device. */
async function closeYears(): Promise<void> {
  await sessions.setSession({ token: '' });
  // Signs in again, because the next opening needs the account.
  await sessions.setSession({ token });
}

async function signUp(origin: string) {
  const company = {
    email: 'bench@shop.example',
    password: PASSWORD,
    name: 'Bench',
    store: { gstin: '36ABCDE1234F1Z5', trade_name: 'Bench', legal_name: 'Bench', place: 'Warangal' },
    financial_year: { start: '2026-04-01', end: '2027-03-31' },
  };
  const { json } = await call(
    'POST',
    `${origin}/api/control/signup`,
    { 'idempotency-key': 'first-sign-up' },
    company,
  );
  const identity = { identity: company.email, password: PASSWORD };
  const signedIn = await call('POST', `${origin}/api/collections/users/auth-with-password`, {}, identity);
  const token = String(signedIn.json.token);
  const owner = { authorization: `Bearer ${token}` };
  // The sign-up's answer is used only for the ids; the backup's id comes from the store's
  // authority, which takes the owner's token.
  const authority = await call('GET', `${origin}/api/control/stores/${json.store_id}/authority`, owner);
  return {
    storeId: String(json.store_id),
    ledgerId: String(json.ledger_id),
    token,
    backupId: String(authority.json.last_verified_backup_id),
  };
}
