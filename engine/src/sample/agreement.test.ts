/*
 * Checks in three ways that the figures of the books stay consistent: after random runs of deeds,
 * after saving and deleting a document of each listed kind, and after opening and saving a whole
 * year unchanged. The first two start from one sample that is built and serialized at load. They
 * open their own copies of these bytes, so that no run sees another's changes, while the ids in
 * base.masters hold in every copy. The third builds its own sample and writes through the routes.
 */
import { isBillType } from '@zarvo/bill-model/bill-line';
import { noteFromSaved } from '@zarvo/bill-model/note';
import { voucherToForm } from '@zarvo/bill-model/voucher-entry';
import { type BooksDatabase, rows, values } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { accountsOf, expectBooksToAgree, itemsOf, journals } from '../../testing/agreeing-books';
import { answeringBooks } from '../../testing/answering-books';
import { BillPage } from '../../testing/bill-page';
import { notePath } from '../../testing/note-page';
import { readTrialBalance } from '../../testing/read-written';
import { AREAS } from '../areas';
import { yearBounds } from '../figures/year-bounds';
import { Change } from '../writing/change';
import { draftInvoice } from './draft-invoice';
import { openSample } from './open-sample';
import { Random } from './random';
import { ALL_DEED_NAMES, changeBooks, INVOICE_KINDS } from './random-change';
import { SMALL_YEAR } from './sample-books';
import { deleteInvoice, saveInvoice } from './save-invoice';

/** Hours instead of seconds, when somebody looks for the rare case. */
const SECONDS = Number(process.env.PROPERTY_SECONDS ?? 4);

const base = openSample({ ...SMALL_YEAR, accounts: 24, items: 12, batches: 24, bills: 20, vouchers: 10 });
const year = yearBounds(base.database);
const file = base.database.serialize();

/** Everything that the books tell, so that two states can be compared as texts. */
function figures(database: BooksDatabase): string {
  return JSON.stringify([accountsOf(database), itemsOf(database), readTrialBalance(database, year)]);
}

test('whatever is saved, changed and deleted, all figures agree', { timeout: (SECONDS + 60) * 1000 }, () => {
  const deeds = fc.array(fc.constantFrom(...ALL_DEED_NAMES), { minLength: 10, maxLength: 60 });
  // The count of runs can't be reached, so time ends them, after 4 seconds by default. The test's
  // own timeout is 60 seconds longer, which leaves room for the last run to finish.
  fc.assert(
    fc.property(fc.nat(), deeds, (seed, names) => {
      const database = new Database(file);
      // Enforcing foreign keys is a setting of the connection and not of the serialized bytes, so
      // it is set anew for each copy.
      database.pragma('foreign_keys = ON');
      // Seed and names are the only inputs of the property, so fast-check can replay and shrink a
      // failing pair.
      const random = new Random(seed);
      for (const name of names) changeBooks(database, base.masters, random, name);
      // The figures are checked as of a random day, 0 to 363 days after the start of the year, so
      // that documents can lie on both sides of it.
      const day = new Date(Date.parse(year.start) + random.between(0, 363) * 86_400_000)
        .toISOString()
        .slice(0, 10);
      expectBooksToAgree(database, day);
      database.close();
    }),
    { numRuns: Number.MAX_SAFE_INTEGER, interruptAfterTimeLimit: SECONDS * 1000 },
  );
});

test('a deleted document leaves no figure', () => {
  const database = new Database(file);
  database.pragma('foreign_keys = ON');
  const change = new Change(database);
  const random = new Random(7);
  for (const type of INVOICE_KINDS) {
    const before = figures(database);
    const id = saveInvoice(
      change,
      base.masters,
      draftInvoice(database, random, base.masters, type, '2025-08-15'),
    );
    // Without this check, a save that changed no figure would let the comparison after the
    // deletion pass for nothing.
    expect(figures(database)).not.toBe(before);
    deleteInvoice(change, id);
    expect(figures(database)).toBe(before);
  }
});

test('every document of a year can be opened and saved unchanged', async () => {
  const { database, masters, random } = openSample(SMALL_YEAR);
  const books = answeringBooks(database, AREAS);
  const page = new BillPage(books, masters, random);
  const before = journals(database);
  const documents = rows<{ id: string; type: string }>(
    database,
    'SELECT id, invoice_type AS type FROM invoice_master ORDER BY entry',
  );
  for (const { id, type } of documents) {
    const saved = await books.read(`invoice/${id}`);
    if (isBillType(type)) {
      const bill = await page.openBill(id);
      expect(page.problems(bill)).toEqual([]);
      await page.save(bill);
    } else await books.write('PUT', `${notePath(type)}/${id}`, noteFromSaved(saved));
    expect(await books.read(`invoice/${id}`)).toEqual(saved);
  }

  const { items: series } = await books.read('/api/collections/document_series/records');
  // Journals that belong to an invoice were written again with their documents above, so only the
  // vouchers that stand alone are left.
  for (const id of values(database, 'SELECT id FROM journal_master WHERE invoice IS NULL')) {
    const saved = await books.read(`accounting-vouchers/${id}`);
    await books.write('PUT', `accounting-vouchers/${id}`, voucherToForm(saved, series, new Map()).voucher);
  }
  for (const goods of (await books.read('inventory-movements')).data) {
    await books.write('PUT', `inventory-movements/${goods.id}`, goods);
  }
  expect(journals(database)).toBe(before);
  expectBooksToAgree(database, '2025-10-31');
});
