/*
 * Makes random changes to sample books and compares every readable answer before and after. Three
 * rules are checked: an answer whose tables weren't written stays the same to the letter, the old
 * answer with its changed rows put in equals the new one, and figures kept across the change give
 * what freshly worked out ones give. Tables are followed from one take() to the next, so the order
 * of reads, change and takes matters.
 */
import { applyChanges } from '@zarvo/native-contract/changed-answer';
import { type BooksDatabase, followTables, rows, run, values } from '@zarvo/service/database';
import type { HttpAnswer } from '@zarvo/service/http-message';
import { routeFinder } from '@zarvo/service/routes';
import Database from 'better-sqlite3';
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { httpRequest } from '../../testing/http-request';
import { readAddresses } from '../../testing/read-addresses';
import { AREAS } from '../areas';
import { keepFigures } from '../figures/kept-figures';
import { OFFLINE } from '../outside/online';
import { openSample } from '../sample/open-sample';
import { Random } from '../sample/random';
import { ALL_DEED_NAMES, changeBooks } from '../sample/random-change';
import { SMALL_YEAR } from '../sample/sample-books';
import { Unlocks } from '../writing/unlocks';
import { type ListOutline, outlineLists } from './answer-outline';
import { changedRows } from './changed-rows';

/** Hours instead of seconds, when somebody looks for the rare case. */
const SECONDS = Number(process.env.PROPERTY_SECONDS ?? 4);

/**
 * Built once; each run opens its own copy from the serialized bytes, so no change reaches the next
 * run.
 */
const base = openSample({ ...SMALL_YEAR, accounts: 24, items: 12, batches: 24, bills: 20, vouchers: 10 });
const file = base.database.serialize();
const addresses = readAddresses(base.database);
const find = routeFinder(AREAS.flatMap(area => area.reads ?? []));

interface Held {
  json: string;
  value: unknown;
  tables: string[];
  lists: ListOutline[];
}

// Time ends the runs, not their number. With 4 seconds the test may take 64, which leaves a minute
// for the run under way to finish.
test('what a page keeps of an answer is what it would be given anew', {
  timeout: (SECONDS + 60) * 1000,
}, async () => {
  await fc.assert(
    fc.asyncProperty(fc.nat(), fc.constantFrom(...ALL_DEED_NAMES), async (seed, deed) => {
      const database = new Database(file);
      // A setting of the connection, which the serialized bytes don't carry.
      database.pragma('foreign_keys = ON');
      const random = new Random(seed);
      const use = followTables(database);
      const forgetFigures = keepFigures(database);
      const read = async (address: string): Promise<Held | null> => {
        // Throws away what was gathered before, so that the take() after the answer names the
        // tables of this read alone.
        use.take();
        const answer = await ask(database, address);
        if (!answer?.headers['content-type']?.startsWith('application/json')) return null;
        const json = new TextDecoder().decode(answer.body);
        return { json, value: JSON.parse(json), tables: use.take().read, lists: outlineLists(answer.body) };
      };
      const before = new Map<string, Held | null>();
      for (const address of addresses) before.set(address, await read(address));

      // The same before the change: written must hold only what the change itself wrote.
      use.take();
      if (random.chance(0.5)) changeBooks(database, base.masters, random, deed);
      else changeAnything(database, random);
      const written = use.take().written;
      // Only figures that hang on the written tables are forgotten; the reads below may still use
      // the others, which is what the last comparison puts to the test.
      forgetFigures(written);

      const given = new Map<string, string>();
      for (const address of addresses) {
        const [old, fresh] = [before.get(address), await read(address)];
        if (!old || !fresh) continue;
        const isTouched = old.tables.some(table => written.includes(table));
        // AnswerCache relies on this: it keeps an answer as long as none of its tables is named as
        // changed.
        if (!isTouched) expect(fresh.json, address).toBe(old.json);
        const changes = changedRows(
          old.lists,
          fresh.lists,
          Buffer.from(fresh.json),
          Number.POSITIVE_INFINITY,
        );
        // The changes are made from the two outlines and the new bytes, and go through JSON text
        // before they meet the old value.
        expect(applyChanges(old.value, JSON.parse(String(changes))), address).toEqual(fresh.value);
        given.set(address, fresh.json);
      }

      forgetFigures();
      // With all figures forgotten, a difference here means that one was kept although the change
      // had touched it.
      for (const [address, json] of given) expect((await read(address))?.json, address).toBe(json);
      database.close();
    }),
    { numRuns: Number.MAX_SAFE_INTEGER, interruptAfterTimeLimit: SECONDS * 1000 },
  );
});

async function ask(database: BooksDatabase, address: string): Promise<HttpAnswer | null> {
  const { route, parameters } = find('GET', address);
  // A fixed day, so that two answers can't differ because midnight passed between them.
  const context = { database, now: new Date(2025, 8, 12), unlocks: new Unlocks(), online: OFFLINE };
  // A record that the change has deleted.
  return route.answer(httpRequest('GET', address), parameters, context).catch(() => null);
}

/** Gives some column of some record the value of another record: no read is about documents alone. */
function changeAnything(database: BooksDatabase, random: Random): void {
  // Empty tables are left out, as there would be no record to take a value from or to change.
  const filled = values<string>(database, "SELECT name FROM sqlite_schema WHERE type = 'table'").filter(
    table => rows(database, `SELECT 1 FROM "${table}" LIMIT 1`).length > 0,
  );
  const table = random.pick(filled);
  const column = random.pick(values<string>(database, 'SELECT name FROM pragma_table_info(?)', table));
  // The remainder keeps the offset within the table: 57 drawn for 20 records gives offset 17. Each
  // call draws anew, so the value and the record that gets it are chosen apart.
  const any = (what: string) =>
    `(SELECT ${what} FROM "${table}" LIMIT 1 OFFSET ${random.between(0, 1000)} % (SELECT count(*) FROM "${table}"))`;
  const anyValue = any(`"${column}"`);
  try {
    run(database, `UPDATE "${table}" SET "${column}" = ${anyValue} WHERE rowid = ${any('rowid')}`);
  } catch {
    // The schema doesn't allow it there.
  }
}
