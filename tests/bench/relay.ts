/*
 * Measures the median time of a save sent by the main device and by a computer connected to it,
 * then of two reads from the control service. A company signs up with a service in a temporary
 * folder, and two computers open its one ledger. The counter must be registered and activated
 * before it opens the ledger locally, and the office joins after that. The results are printed; a
 * slow one doesn't change the exit code.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startControlService } from '../../control/src/service';
import { call } from '../../control/testing/client';
import { type Computer, openComputer } from '../../desktop/testing/computer';

// What it costs that a second computer edits through the main one: a save, beside the same save at the main device,
// and what its pages ask the control service every few seconds.

const SAVES = 60;
const MOST_MORE_MS = 100;
const MOST_CALL_MS = 5;
const COMPANY = {
  email: 'bench@shop.example',
  password: 'a bench password',
  name: 'Bench',
  store: { gstin: '36ABCDE1234F1Z5', trade_name: 'Bench', legal_name: 'Bench', place: 'Warangal' },
  financial_year: { start: '2026-04-01', end: '2027-03-31' },
};

const folder = await mkdtemp(join(tmpdir(), 'zarvo-relay-bench-'));
const service = await startControlService({ dataFolder: join(folder, 'service') });
const { origin } = service;
const signUpKey = { 'idempotency-key': 'bench-key' };
const { store_id: storeId, ledger_id: ledgerId } = (
  await call('POST', `${origin}/api/control/signup`, signUpKey, COMPANY)
).json;
const { token } = (
  await call(
    'POST',
    `${origin}/api/collections/users/auth-with-password`,
    {},
    {
      identity: COMPANY.email,
      password: COMPANY.password,
    },
  )
).json;
const account = { authorization: `Bearer ${token}` };
const authorityUrl = `${origin}/api/control/stores/${storeId}/authority`;
const open = (userData: string) =>
  openComputer({ controlUrl: origin, token, userData: join(folder, userData) });

const counter = await open('counter');
const office = await open('office');
try {
  const { id } = Object(await counter.call('registerDevice', { storeId, label: 'Counter' }));
  const { last_verified_backup_id } = (await call('GET', authorityUrl, account)).json;
  // Activation names, for the ledger, the last verified backup that the control service has just
  // told.
  const body = { device_id: id, ack_backups: { [ledgerId]: last_verified_backup_id } };
  await counter.call('deviceAction', { storeId, action: 'activate', body });
  await counter.sessions.openLedger('tab', { storeId, ledgerId, mode: 'local' });
  await office.sessions.openLedger('tab', { storeId, ledgerId, mode: 'connected' });

  const here = await medianMs(count => save(counter, `counter ${count}`));
  const through = await medianMs(count => save(office, `office ${count}`));
  // The difference counts, not the time itself: with 20 ms at the counter, 120 ms through it still
  // passes and 121 ms is too slow.
  const verdict = through - here <= MOST_MORE_MS ? '' : ' TOO SLOW';
  console.log(
    `A save: ${here.toFixed(1)} ms at the main device, ${through.toFixed(1)} ms through it (wanted: at most ${MOST_MORE_MS} ms more)${verdict}`,
  );
  for (const [name, url] of [
    ['Who keeps the books', authorityUrl],
    ['The companies', `${origin}/api/control/stores`],
  ] as const) {
    const ms = await medianMs(() => call('GET', url, account));
    console.log(`${name}: ${ms.toFixed(1)} ms (wanted: under ${MOST_CALL_MS} ms)`);
  }
} finally {
  await Promise.all([counter.sessions.shutdown(), office.sessions.shutdown()]);
  await service.close();
  await rm(folder, { recursive: true, force: true });
}
// Ends the process even if something still holds a handle open. After a failure above, this line
// isn't reached.
process.exit();

function save(computer: Computer, label: string): Promise<unknown> {
  return computer.request('POST', 'zarvo/reference-options', { kind: 'narration', label });
}

/**
 * Runs the work one call after another, so that no call waits for its neighbour, and hands it the
 * count, which keeps the labels of the saves distinct.
 */
async function medianMs(work: (count: number) => Promise<unknown>): Promise<number> {
  const spans: number[] = [];
  for (let count = 0; count < SAVES; count += 1) {
    const start = performance.now();
    await work(count);
    spans.push(performance.now() - start);
  }
  // Of 60 sorted spans this takes index 30, the upper of the two middle ones. SAVES must stay
  // even: half of an odd number is no index, and the answer would be 0.
  return spans.sort((a, b) => a - b)[SAVES / 2] ?? 0;
}
