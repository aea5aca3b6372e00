/*
 * Runs as soon as it is loaded: it signs one company up, stops the service, multiplies that
 * company in the data folder and starts the service again. Both measurements use this second run,
 * with a sign-in of its own. They only print their figures next to the wanted ones, so a slow
 * answer doesn't fail the bench, while a backup that comes back changed does. Everything lies in
 * one temporary folder, which goes at the end even after an error.
 */
import { once } from 'node:events';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { Agent, get } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { BACKUP_PAGE_BYTES } from '@zarvo/native-contract/backup-record';
import Database from 'better-sqlite3';
import { call, fetchBackup, type Headers, pieces, sendBackup } from '../testing/client';
import {
  activateCounter,
  copyCompany,
  signInOwner,
  signUpCompany,
  startService,
} from '../testing/measured-service';

// Two figures of the control service, each beside what bounds it: the list of stores that every open page asks for
// every 15 s, and what a backup sends after a few bills.

const STORES = 100;
const YEAR_BYTES = 40 * 1024 * 1024;
const MEGABYTE = 1024 * 1024;

const folder = await mkdtemp(join(tmpdir(), 'zarvo-control-bench-'));
/** The data folder has a folder of its own, since the service puts the copy of its accounts beside it. */
const dataFolder = join(folder, 'data');
try {
  await measure();
} finally {
  await rm(folder, { recursive: true, force: true });
}

async function measure(): Promise<void> {
  let service = await startService(dataFolder);
  const { store, ledger } = await signUpCompany(service.origin);
  const owner = await signInOwner(service.origin);
  for (const label of ['Counter', 'Office', 'Home']) {
    await call('POST', `${service.origin}/api/control/stores/${store}/devices`, owner, { label });
  }
  await service.stop();
  // The company that signed up is one of the stores itself, so 99 copies bring the list to 100.
  // The service is stopped before its folder is changed, and the calls below need the origin of
  // the new start.
  copyCompany(dataFolder, { store, ledger }, STORES - 1);
  service = await startService(dataFolder);

  const headers = await signInOwner(service.origin);
  await measureStores(service.origin, headers);
  await measureBackups(`${service.origin}/api/control/stores/${store}`, ledger, headers);
  await service.stop();
}

async function measureStores(origin: string, headers: Headers): Promise<void> {
  const url = `${origin}/api/control/stores`;
  const { items } = (await call('GET', url, headers)).json;
  const list = await medianMs(url, headers);
  // Without an account the same address only refuses, so this is the cost of a bare call, to be
  // held against the time of the list.
  const refusal = await medianMs(url, {});
  console.log(
    `List of ${items.length} stores: ${list.toFixed(1)} ms (wanted: under 5 ms; a call without work: ${refusal.toFixed(1)} ms)`,
  );
}

async function measureBackups(storeUrl: string, ledger: string, account: Headers): Promise<void> {
  const headers = await activateCounter(storeUrl, ledger, account);
  const device = { storeUrl, ledger, headers };
  const newBackup = () => ({ kind: 'auto', epoch: 1, capturedAt: new Date().toISOString() });

  const file = join(folder, 'year.db');
  const sell = openYear(file);
  // Adds 2000 bills a round until the file itself has 40 MB, so it ends a little above that. The
  // length can be trusted to grow because SQLite's default journal writes each commit into this
  // file.
  while ((await readFile(file)).length < YEAR_BYTES) sell(2000);
  // Has to be read before the next sale, which changes the same file in place.
  const before = await readFile(file);
  const first = await timed(() => sendBackup(device, file, newBackup()));
  sell(5);
  const after = await readFile(file);
  const second = await timed(() => sendBackup(device, file, newBackup()));
  const third = await timed(() => fetchBackup(device, second.result.json.id));
  if (!third.result.equals(after)) throw new Error('The backup is not the file that was sent.');

  const old = pieces(before, BACKUP_PAGE_BYTES);
  // Compares pages by their place. A page past the old end has no counterpart and counts as
  // changed: 3 different pages and 1 added make 4.
  const changed = pieces(after, BACKUP_PAGE_BYTES).filter((page, index) => !old[index]?.equals(page)).length;
  const megabytes = (bytes: number) => `${(bytes / MEGABYTE).toFixed(2)} MB`;
  console.log(
    `First backup of ${megabytes(before.length)}: ${first.ms.toFixed(0)} ms\n` +
      `Second backup, after 5 bills: ${megabytes(second.result.sentBytes)} sent in ${second.ms.toFixed(0)} ms ` +
      `(wanted: under 1 MB; pages that changed: ${megabytes(changed * BACKUP_PAGE_BYTES)})\n` +
      `Reading it back whole: ${third.ms.toFixed(0)} ms`,
  );
}

/** Books whose bills touch the file as real ones do: at the end of their tables and all over the indexes. */
function openYear(file: string) {
  const database = new Database(file);
  database.exec(`
    CREATE TABLE bills (entry INTEGER PRIMARY KEY, party INTEGER, particulars TEXT);
    CREATE INDEX bills_by_party ON bills (party);
    CREATE TABLE lines (id INTEGER PRIMARY KEY, bill INTEGER, item INTEGER, batch INTEGER, particulars TEXT);
    CREATE INDEX lines_by_bill ON lines (bill);
    CREATE INDEX lines_by_item ON lines (item, bill);
    CREATE INDEX lines_by_batch ON lines (batch);
    CREATE TABLE postings (id INTEGER PRIMARY KEY, account INTEGER, bill INTEGER, debit INTEGER, credit INTEGER);
    CREATE INDEX postings_by_account ON postings (account, bill, debit, credit);
  `);
  const bill = database.prepare('INSERT INTO bills (party, particulars) VALUES (?, ?)');
  const line = database.prepare('INSERT INTO lines (bill, item, batch, particulars) VALUES (?, ?, ?, ?)');
  const posting = database.prepare('INSERT INTO postings (account, bill, debit, credit) VALUES (?, ?, ?, 0)');
  // A fixed seed makes the same books every time.
  let state = 1;
  // Each pick moves the shared state on, so the order of the calls decides the books. From 1 the
  // state goes to 48,271, and pick(10_000) gives 8271; the next state is 182,605,794, and
  // pick(5000) gives 794. The products stay far below 2^53, so no digit is lost.
  const pick = (count: number) => {
    state = (state * 48_271) % 2_147_483_647;
    return state % count;
  };
  // One call is one commit, however many bills it adds. A bill makes 10 rows: itself, 3 lines and
  // 6 postings.
  return database.transaction((bills: number) => {
    for (let index = 0; index < bills; index++) {
      const entry = bill.run(pick(10_000), 'particulars '.repeat(25)).lastInsertRowid;
      for (let item = 0; item < 3; item++)
        line.run(entry, pick(5000), pick(20_000), 'particulars '.repeat(15));
      for (let account = 0; account < 6; account++) posting.run(pick(10_000), entry, pick(1_000_000));
    }
  });
}

async function timed<Result>(work: () => Promise<Result>): Promise<{ result: Result; ms: number }> {
  const start = performance.now();
  const result = await work();
  return { result, ms: performance.now() - start };
}

/** The median time of an answer, from asking to its last byte. */
async function medianMs(url: string, headers: Headers): Promise<number> {
  // Keeps the connection open between the calls, which run one after another, so that connecting
  // doesn't weigh on each time.
  const agent = new Agent({ keepAlive: true });
  const times: number[] = [];
  for (let index = 0; index < 200; index++) {
    const { ms } = await timed(async () => {
      const [answer] = await once(get(url, { headers, agent }), 'response');
      // The body has to be drained, or the end would never come.
      await once(answer.resume(), 'end');
    });
    times.push(ms);
  }
  agent.destroy();
  // Of 200 sorted times this is the 101st, the upper one of the two in the middle.
  return times.sort((a, b) => a - b)[100] ?? 0;
}
