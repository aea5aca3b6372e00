/*
 * Makes one company with a finished first backup, copies it on disk once for each shop, and plays
 * growing groups of these shops against a restarted service. Each level gathers the times of three
 * kinds of work and holds them against WANTED. The first level with something late ends the bench,
 * so the larger ones don't run after it.
 */
import { randomBytes } from 'node:crypto';
import { setMaxListeners } from 'node:events';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import {
  activateCounter,
  copyCompany,
  signInOwner,
  signUpCompany,
  startService,
} from '../testing/measured-service';
import { type PretendedShop, playShop, sendChanges, type Work } from '../testing/pretended-shop';

// More and more pretended shops on one service, each with a main device that keeps its lease, answers a second computer
// and backs up: which of the three is late first?

const LEVELS = [100, 300, 1000];
const LEVEL_MS = 35_000;
/** The year is small, since the disk has to hold a copy of it for each shop. */
const YEAR_BYTES = 2 * 1024 * 1024;

/**
 * The share is the part of all answers that must come within the time: of 200 reads, the 198th
 * fastest may take 2 s at most. The keys are also the names that get printed.
 */
const WANTED: Record<Work, { withinMs: number; share: number }> = {
  'Questions about authority and leases': { withinMs: 1_000, share: 0.99 },
  'Reads of second computers': { withinMs: 2_000, share: 0.99 },
  Backups: { withinMs: 15_000, share: 0.95 },
};
const folder = await mkdtemp(join(tmpdir(), 'zarvo-shops-bench-'));
try {
  await measure(join(folder, 'data'));
} finally {
  await rm(folder, { recursive: true, force: true });
}

async function measure(dataFolder: string): Promise<void> {
  const year = await makeYear();
  const most = Math.max(...LEVELS);
  const first = await startService(dataFolder);
  const company = await signUpCompany(first.origin);
  const url = `${first.origin}/api/control/stores/${company.store}`;
  const counter = await activateCounter(url, company.ledger, await signInOwner(first.origin));
  // The first backup of a year sends all of it; these shops have worked for a while.
  await sendChanges({ ...company, url, headers: counter }, year, true);
  await first.stop();
  const companies = copyCompany(dataFolder, company, most);

  const service = await startService(dataFolder);
  // Each shop calls with the first counter's headers, but under a device id of its own that ends
  // in its index, from -0 on.
  const shops = companies.map((made, index) => ({
    ...made,
    url: `${service.origin}/api/control/stores/${made.store}`,
    headers: { ...counter, 'x-zarvo-device-id': `${counter['x-zarvo-device-id']}-${index}` },
  }));
  try {
    // The groups overlap: the first 100 shops play again among the 300.
    for (const level of LEVELS) if (!(await measureLevel(shops.slice(0, level), year))) return;
    console.log(`Nothing is late with ${most} shops.`);
  } finally {
    await service.stop();
  }
}

/** Measures one number of shops. Answers whether everything came in time, and says so. */
async function measureLevel(shops: PretendedShop[], year: Buffer): Promise<boolean> {
  const times: Record<Work, number[]> = {
    'Questions about authority and leases': [],
    'Reads of second computers': [],
    Backups: [],
  };
  const ended = AbortSignal.timeout(LEVEL_MS);
  // All shops share this one signal, and Node would warn about a leak at so many listeners; 0
  // lifts the limit.
  setMaxListeners(0, ended);
  const timed = async (work: Work, run: () => Promise<unknown>) => {
    const start = performance.now();
    const isDone = await run().then(
      () => true,
      () => false,
    );
    // What ends after the level is left out, since the end itself may have broken it off. A
    // failure counts as endlessly slow, so it sorts last and pushes the shares up.
    if (!ended.aborted) times[work].push(isDone ? performance.now() - start : Number.POSITIVE_INFINITY);
  };
  // The second argument spreads the shops evenly from 0 to just under 1: with 100 shops it is 0,
  // 0.01 and so on.
  await Promise.all(shops.map((shop, index) => playShop(shop, index / shops.length, { year, ended, timed })));

  console.log(`\n${shops.length} shops:`);
  const late = Object.entries(WANTED).filter(([work, { withinMs, share }]) => {
    const sorted = times[work as Work].sort((a, b) => a - b);
    // Of 40 backups, 0.95 picks the 38th fastest. With no times at all it answers infinity, so
    // work that never got done counts as late.
    const at = (part: number) => sorted[Math.ceil(sorted.length * part) - 1] ?? Number.POSITIVE_INFINITY;
    const failed = sorted.filter(ms => ms === Number.POSITIVE_INFINITY).length;
    console.log(
      `${work.padEnd(38)}${String(sorted.length).padStart(6)}   half within ${at(0.5).toFixed(0)} ms, ` +
        `${share * 100} % within ${at(share).toFixed(0)} ms (wanted: ${withinMs} ms), ${failed} failed`,
    );
    return at(share) > withinMs;
  });
  // First in the order of WANTED, not in time.
  if (late[0]) console.log(`The first thing that is late, with ${shops.length} shops: ${late[0][0]}.`);
  return late.length === 0;
}

async function makeYear(): Promise<Buffer> {
  const file = join(folder, 'year.db');
  const database = new Database(file);
  database.exec('CREATE TABLE bills (particulars BLOB)');
  const add = database.prepare('INSERT INTO bills VALUES (?)');
  database.transaction(() => {
    // Makes 2098 rows of random bytes, so that no page equals another.
    for (let size = 0; size < YEAR_BYTES; size += 1000) add.run(randomBytes(950));
  })();
  database.close();
  return readFile(file);
}
