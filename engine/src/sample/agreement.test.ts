import type { BooksDatabase } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { accountsOf, expectBooksToAgree, itemsOf } from '../../testing/agreeing-books';
import { Change } from '../change';
import { yearBounds } from '../figures/year-bounds';
import { plainBatch } from '../journals/plain-batch';
import { trialBalance } from '../reports/financial/trial-balance';
import { draftInvoice } from './draft-invoice';
import { openSample } from './open-sample';
import { Random } from './random';
import { changeBooks, DEED_NAMES, INVOICE_KINDS } from './random-change';
import { SMALL_YEAR } from './sample-books';
import { deleteInvoice, saveInvoice } from './save-invoice';

/** Hours instead of seconds, when somebody looks for the rare case. */
const SECONDS = Number(process.env.PROPERTY_SECONDS ?? 4);

const base = openSample({ ...SMALL_YEAR, accounts: 24, items: 12, batches: 24, bills: 20, vouchers: 10 });
const year = yearBounds(base.database);
const file = base.database.serialize();

/** Everything that the books tell, so that two states can be compared as texts. */
function figures(database: BooksDatabase): string {
  return JSON.stringify([accountsOf(database), itemsOf(database), trialBalance(database, year)]);
}

test('whatever is saved, changed and deleted, all figures agree', { timeout: (SECONDS + 60) * 1000 }, () => {
  const deeds = fc.array(fc.constantFrom(...DEED_NAMES), { minLength: 10, maxLength: 60 });
  fc.assert(
    fc.property(fc.nat(), deeds, (seed, names) => {
      const database = new Database(file);
      database.pragma('foreign_keys = ON');
      const random = new Random(seed);
      for (const name of names) changeBooks(database, base.masters, random, name);
      const day = new Date(Date.parse(year.start) + random.between(0, 363) * 86_400_000)
        .toISOString()
        .slice(0, 10);
      expectBooksToAgree(database, day);
      database.close();
    }),
    { numRuns: Number.MAX_SAFE_INTEGER, interruptAfterTimeLimit: SECONDS * 1000 },
  );
});

test('a document saved again unchanged changes no figure, and a deleted one leaves none', () => {
  const database = new Database(file);
  database.pragma('foreign_keys = ON');
  const change = new Change(database);
  // Stock without a batch makes its batch for good.
  for (const item of base.masters.items) plainBatch(change, item.id);
  const random = new Random(7);
  for (const type of INVOICE_KINDS) {
    const before = figures(database);
    const draft = draftInvoice(random, base.masters, type, '2025-08-15');
    const id = saveInvoice(change, base.masters, draft);
    const saved = figures(database);
    expect(saved).not.toBe(before);
    saveInvoice(change, base.masters, draft, id);
    expect(figures(database)).toBe(saved);
    deleteInvoice(change, id);
    expect(figures(database)).toBe(before);
  }
});
