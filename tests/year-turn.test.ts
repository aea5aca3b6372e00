/*
 * Runs a company through three ends of a financial year and checks that the openings of each later
 * year match the closings of the year before. In each round the newest year is backed up on its
 * last day, goes on with entries the backup lacks, and a day later the service makes the next
 * year, which is fetched as a backup into a folder of its own. All years then go on living side by
 * side. The service's clock moves when the test sets it, so the order of clock, backup and
 * `look()` decides what happens.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { expect, test } from 'vitest';
import { makeYear } from '../control/src/companies/make-year';
import { YearTurn } from '../control/src/companies/year-turn';
import { call, fetchBackup, sendBackup } from '../control/testing/client';
import { openService, registerDevice, signIn, signUp } from '../control/testing/shop';
import { Random } from '../engine/src/sample/random';
import { makeSampleBooks, SMALL_YEAR } from '../engine/src/sample/sample-books';
import { OF_NEW_YEAR, UNMERGED } from '../engine/testing/follow-year';
import { startEngine, temporaryFolder } from '../engine/testing/test-engine';
import { YearInUse } from '../engine/testing/year-in-use';

/** Days of April on which March still goes on. More of them find rarer moments: `ZARVO_ROUNDS=50`. */
const DAYS = Number(process.env.ZARVO_ROUNDS ?? 1);
const LAST_DAYS = ['2026-03-31', '2027-03-31', '2028-03-31'];
const FIRST_YEAR = { start: '2025-04-01', end: '2026-03-31' };
const DAY_MS = 86_400_000;

/** A company whose main device has its first year, with a service whose clock the test sets. */
async function openCompany() {
  const service = await openService();
  // Set before the sign-up, so that the company starts within its first year, eleven days before
  // the end.
  service.clock.now = Date.parse('2026-03-20T05:00:00Z');
  const company = await signUp(service.origin, { financial_year: FIRST_YEAR });
  const counter = await registerDevice(company, company.owner, 'Counter');
  /** Sign-ins run out within a year. */
  const headers = async () => ({ ...counter.headers, ...(await signIn(service.origin)) });
  const ledgers = async (): Promise<{ ledger_id: string; fy_start: string }[]> => {
    const { json } = await call('GET', `${service.origin}/api/control/stores`, await headers());
    // Dates written as year, month and day sort correctly as text. The callers rely on this order:
    // the last ledger is the newest year.
    return json.items[0].ledgers.toSorted((a: { fy_start: string }, b: { fy_start: string }) =>
      a.fy_start < b.fy_start ? -1 : 1,
    );
  };
  const latest = async (ledger: string): Promise<string> => {
    const url = `${company.storeUrl}/backups/latest?ledger_id=${ledger}`;
    return (await call('GET', url, await headers())).json.id;
  };
  // The activation names the latest backup of the ledger, so that has to be looked up first.
  await call('POST', `${company.storeUrl}/primary/activate`, counter.headers, {
    device_id: counter.id,
    ack_backups: { [company.ledger]: await latest(company.ledger) },
  });
  return { service, counter, headers, ledgers, latest };
}

test('three years turn by themselves, through late entries, corrections and kills', async () => {
  const { service, counter, headers, ledgers, latest } = await openCompany();
  const { clock, control } = service;
  const turn = new YearTurn({ control, make: async store => (await makeYear(control, { store })).company });
  const root = temporaryFolder();
  // The number of days is also what the random choices start from, so it doesn't change from run
  // to run with the same `ZARVO_ROUNDS`.
  const random = new Random(DAYS);
  const years = [new YearInUse(join(root, 'shop/0'))];
  const [first] = years;
  if (!first) throw new Error('The company has no year.');
  const { masters } = makeSampleBooks(first.file, { ...SMALL_YEAR, accounts: 24, items: 12, bills: 20 });

  for (const lastDay of LAST_DAYS) {
    const old = years.at(-1) ?? first;
    const ledger = (await ledgers()).at(-1)?.ledger_id ?? '';
    clock.now = Date.parse(`${lastDay}T05:00:00Z`);
    const backup = { kind: 'auto', epoch: 1, capturedAt: new Date(clock.now).toISOString() };
    const sent = await sendBackup({ ...counter, ledger, headers: await headers() }, old.file, backup);
    expect(sent.status).toBe(200);
    // It is still the last day, so this look must not add a year; the one after the clock has
    // moved on a day must.
    await turn.look();
    expect(await ledgers()).toHaveLength(years.length);

    // What the backup lacks comes over later.
    old.live(masters, random, old === first ? UNMERGED : OF_NEW_YEAR);
    clock.now += DAY_MS;
    await turn.look();
    // `next` isn't in `years` yet, so the count is the index of the ledger just made: with one
    // year known, it is `ledgers[1]`.
    const made = (await ledgers())[years.length]?.ledger_id ?? '';
    const next = new YearInUse(join(root, 'shop', String(years.length)));
    const device = { ...counter, ledger: made, headers: await headers() };
    writeFileSync(next.file, await fetchBackup(device, await latest(made)));
    years.push(next);

    for (let day = 0; day < DAYS; day++) {
      for (const [index, year] of years.entries()) {
        year.live(masters, random, index ? OF_NEW_YEAR : UNMERGED);
        // The first year has none before it, so it has no openings to correct and nothing to
        // follow.
        if (!index) continue;
        year.correctOpenings(random);
        await year.killWhileFollowing();
      }
    }
  }

  // Goes from the oldest year on, so a year has had its engine run and its figures compared before
  // the next is measured against it.
  for (const [index, year] of years.entries()) {
    const before = years[index - 1];
    if (!before) continue;
    const engine = await startEngine({ folder: year.folder });
    const figures = () => year.openingsBeside(before);
    // Waits for the figures to agree while the engine runs. If they don't in time, the comparison
    // in `catch` fails with the differing figures, where the poll could tell no more than `false`.
    await expect
      .poll(() => isDeepStrictEqual(figures().opened, figures().closed), { timeout: 10_000 })
      .toBe(true)
      .catch(() => expect(figures().opened).toEqual(figures().closed));
    await engine.stop();
  }
}, 3_600_000);
