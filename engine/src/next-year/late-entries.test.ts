import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { type BooksDatabase, row, tuples, values } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import {
  closedAccounts,
  forgetCarried,
  OF_NEW_YEAR,
  openedAccounts,
  UNMERGED,
} from '../../testing/follow-year';
import { startEngine, temporaryFolder } from '../../testing/test-engine';
import { openBooks } from '../books-file';
import { Change } from '../change';
import { storeDraft } from '../entry-drafts/drafts';
import { makeNextYear } from '../next-year';
import { readLots } from '../opening-stock/read-lots';
import { replaceLots } from '../opening-stock/save-lots';
import type { Masters } from '../sample/masters';
import { Random } from '../sample/random';
import { changeBooks, type DEED_NAMES } from '../sample/random-change';
import { makeSampleBooks, SMALL_YEAR } from '../sample/sample-books';

/** More of them find rarer moments: `ZARVO_ROUNDS=500`. */
const ROUNDS = Number(process.env.ZARVO_ROUNDS ?? 3);
const LONGEST_LIFE_MS = 400;
const FOLLOW = '/api/zarvo/last-year/follow';

/** The years of a company, as they lie on its main device. */
function companyOf(years: number) {
  const root = temporaryFolder();
  const folders = Array.from({ length: years }, (_, year) => join(root, 'shop', `year-${year}`));
  let masters: Masters | undefined;
  for (const [index, folder] of folders.entries()) {
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, 'installation.json'), '{}');
    const file = join(folder, 'data.db');
    const before = folders[index - 1];
    if (before) makeNextYear(join(before, 'data.db'), file);
    else masters = makeSampleBooks(file, { ...SMALL_YEAR, accounts: 24, items: 12, bills: 20 }).masters;
  }
  if (!masters) throw new Error('A company has a year.');
  return { folders, masters };
}

function withBooks<Result>(folder: string, work: (books: BooksDatabase) => Result): Result {
  const books = openBooks(join(folder, 'data.db'));
  try {
    return work(books);
  } finally {
    books.close();
  }
}

/**
 * What somebody corrects in a year that has begun: a balance by some paise, and a batch by some thousandths of a unit,
 * as no late entry happens to change them.
 */
function correctByHand(books: BooksDatabase, random: Random, by: Map<string, number>): void {
  const change = new Change(books);
  const known = [...openedAccounts(books).keys()];
  const name = random.pick(known);
  const account = row<{ id: string }>(books, 'SELECT id FROM accounts_master WHERE display_name = ?', name);
  const amount = random.between(1, 99_999);
  const opening = (openedAccounts(books).get(name) ?? 0) + amount;
  change.update('accounts_master', account?.id ?? '', {
    opening_balance: Math.abs(opening),
    opening_balance_type: opening < 0 ? 'credit' : 'debit',
  });
  by.set(name, (by.get(name) ?? 0) + amount);

  const item = random.pick(values<string>(books, 'SELECT DISTINCT item FROM inventory_opening_lots'));
  const [lot, ...others] = readLots(books, item).lots;
  if (!lot) return;
  const more = random.between(1, 99_999);
  replaceLots(change, item, [{ ...lot, quantity: (lot.quantity * 1000 + more) / 1000 }, ...others]);
  by.set(item, (by.get(item) ?? 0) + more);
}

/** Each opening with what was corrected by hand taken off again, beside what the year before closes with. */
function openedAndClosed(folder: string, before: string, corrected: ReadonlyMap<string, number>) {
  const figures = (found: Iterable<[string, number]>) => [...found].filter(([, figure]) => figure).sort();
  const stockOf = (books: BooksDatabase, kind: string) =>
    tuples<[string, number]>(books, `SELECT item, sum(quantity) FROM stock_moves ${kind} GROUP BY item`);
  return {
    opened: withBooks(folder, books =>
      figures(
        [...openedAccounts(books), ...stockOf(books, "WHERE kind = 'opening'")].map(([of, figure]) => [
          of,
          figure - (corrected.get(of) ?? 0),
        ]),
      ),
    ),
    closed: withBooks(before, books => figures([...closedAccounts(books), ...stockOf(books, '')])),
  };
}

test('three years follow each other through late entries, corrections and kills, without a command', async () => {
  const { folders, masters } = companyOf(3);
  const random = new Random(ROUNDS);
  const following = folders.slice(1).map((folder, index) => ({
    ...{ folder, before: folders[index] ?? '', corrected: new Map<string, number>() },
  }));
  const live = (folder: string, deeds: typeof DEED_NAMES) =>
    withBooks(folder, books => {
      for (let count = 0; count < 4; count++) changeBooks(books, masters, random, random.pick(deeds));
    });
  for (let round = 0; round < ROUNDS; round++) {
    live(folders[0] ?? '', UNMERGED);
    for (const { folder, corrected } of following) {
      live(folder, OF_NEW_YEAR);
      withBooks(folder, books => correctByHand(books, random, corrected));
      const engine = await startEngine({ folder });
      const answer = engine.call('POST', FOLLOW, {}).catch(() => undefined);
      await pause(Math.random() * LONGEST_LIFE_MS);
      await engine.kill();
      await answer;
    }
  }
  for (const { folder, before, corrected } of following) {
    const engine = await startEngine({ folder });
    const figures = () => openedAndClosed(folder, before, corrected);
    await expect
      .poll(() => isDeepStrictEqual(figures().opened, figures().closed), { timeout: 10_000 })
      .toBe(true)
      .catch(() => expect(figures().opened).toEqual(figures().closed));
    await engine.stop();
  }
}, 600_000);

test('a year that was made before asks once, and follows after a yes', async () => {
  const { folders, masters } = companyOf(2);
  const [before = '', folder = ''] = folders;
  withBooks(folder, forgetCarried);
  withBooks(before, books => {
    for (const deed of UNMERGED) changeBooks(books, masters, new Random(7), deed);
    const draft = {
      family: 'bill',
      kind: 'SIN',
      document_id: '',
      number: '',
      party: 'Ravi',
      lines: 1,
    } as const;
    const rest = { amount: 1200, opener: { path: '/', search: {} }, value: {}, source: null, revision: 0 };
    storeDraft(books, 'abcdefghijklmno', { ...draft, ...rest }, new Date());
  });
  const engine = await startEngine({ folder });
  const state = async () => (await engine.call('GET', '/api/zarvo/last-year')).body.data;
  await expect.poll(async () => (await state()).differences.length, { timeout: 10_000 }).toBeGreaterThan(0);
  expect(await state()).toMatchObject({ previous_year: '2025-26', unfinished: [{ party: 'Ravi' }] });
  const figures = () => openedAndClosed(folder, before, new Map());
  expect(figures().opened).not.toEqual(figures().closed);

  expect((await engine.call('POST', FOLLOW, { answer: 'yes' })).status).toBe(200);
  expect(figures().opened).toEqual(figures().closed);
  expect((await state()).differences).toEqual([]);
  await engine.stop();
}, 60_000);
