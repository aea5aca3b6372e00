/*
 * Measures how long the online edition takes to open a backup and answer a first request from its
 * books. It makes a smaller set of sample books, starts the control service on them, and plays a
 * shop's way there: sign up, sign in, add a device, make it the primary, and send and register a
 * backup. Each step uses ids or secrets from the answers before it, so their order is fixed. Then
 * the same backup is opened twice through the online port, and both times are printed.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { startControlService } from '../../control/src/service';
import { call, registerBackup, sendPages } from '../../control/testing/client';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';

// From the click on a backup until its books can be read, for the first reader and for the second.

const WANTED_MS = 3_000;
const ACCOUNT = { email: 'bench@shop.example', password: 'a bench password' };
const COMPANY = {
  ...ACCOUNT,
  name: 'Bench',
  store: { gstin: '36ABCDE1234F1Z5', trade_name: 'Bench', legal_name: 'Bench', place: 'Warangal' },
  financial_year: { start: '2025-04-01', end: '2026-03-31' },
};

const folder = mkdtempSync(join(tmpdir(), 'zarvo-online-bench-'));
// The books are made before anything is connected: that holds up this process for longer than a connection lives.
const file = join(folder, 'data.db');
// The counts stand after the spread so that they replace those of FULL_YEAR.
makeSampleBooks(file, {
  ...FULL_YEAR,
  accounts: 2_000,
  items: 1_000,
  batches: 3_000,
  bills: 8_000,
  vouchers: 5_000,
});
const books = readFileSync(file);
/**
 * Port 0 lets the system pick a free port, so measure has to read the real one from the service.
 */
const service = await startControlService({
  dataFolder: join(folder, 'control'),
  resources: resolve('dist'),
  online: { port: 0 },
});
try {
  await measure();
} finally {
  // The service keeps its data inside this folder, so it is closed before the folder goes.
  await service.close();
  rmSync(folder, { recursive: true });
}

async function measure(): Promise<void> {
  const { origin, onlinePort } = service;
  const signUp = await call(
    'POST',
    `${origin}/api/control/signup`,
    { 'idempotency-key': 'bench-key' },
    COMPANY,
  );
  const { store_id: store, ledger_id: ledger } = signUp.json;
  const identity = { identity: ACCOUNT.email, password: ACCOUNT.password };
  const signedIn = await call('POST', `${origin}/api/collections/users/auth-with-password`, {}, identity);
  const storeUrl = `${origin}/api/control/stores/${store}`;
  const owner = { authorization: `Bearer ${signedIn.json.token}` };
  const { json: added } = await call('POST', `${storeUrl}/devices`, owner, { label: 'Counter' });
  const headers = {
    ...owner,
    'x-zarvo-device-id': added.device_id,
    'x-zarvo-device-secret': added.device_secret,
  };
  // Activation has to name the backup that the authority last verified for this ledger, so that is
  // asked for first.
  const authority = await call('GET', `${storeUrl}/authority`, owner);
  await call('POST', `${storeUrl}/primary/activate`, headers, {
    device_id: added.device_id,
    ack_backups: { [ledger]: authority.json.last_verified_backup_id },
  });

  const device = { storeUrl, ledger, headers };
  // The pages go first, because registering the backup needs the list that sending them returns.
  const { list } = await sendPages(device, books);
  const capturedAt = new Date().toISOString();
  const { json: backup } = await registerBackup(device, books, list, { kind: 'auto', epoch: 1, capturedAt });

  const online = `http://127.0.0.1:${onlinePort}`;
  const session = await call('POST', `${online}/api/session`, { origin: online }, ACCOUNT);
  // Only the name and value go back to the server: "a=b; Path=/" becomes "a=b".
  const cookie = (session.headers.get('set-cookie') ?? '').replace(/;.*/, '');
  const open = async () => {
    const start = performance.now();
    // Both requests fall within the measured time: opening the snapshot, and a small read that
    // proves its books can answer.
    await call('POST', `${online}/api/snapshots/${backup.id}`, { origin: online, cookie });
    const answer = await call('GET', `${online}/app/${backup.id}/api/zarvo/account-types`, { cookie });
    if (answer.status !== 200) throw new Error(`The books were not opened (${answer.status})`);
    return performance.now() - start;
  };
  const megabytes = Math.round(books.length / 1e6);
  for (const reader of ['the first reader', 'the second']) {
    console.log(
      `${megabytes} MB open for ${reader}: ${(await open()).toFixed(0)} ms, wanted below ${WANTED_MS} ms`,
    );
  }
}
