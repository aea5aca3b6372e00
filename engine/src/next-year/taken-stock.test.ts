/*
 * Plays one count through the routes of the old year: previewed, taken, followed, raised by a late
 * purchase, and taken back. The steps share the same two books and build on each other, so their
 * order matters. Each write to the old year reaches the openings of the new one only through
 * followYear, which is why it comes before each look at them.
 */
import Database from 'better-sqlite3';
import { expect, onTestFinished, test } from 'vitest';
import { answeringBooks } from '../../testing/answering-books';
import { followYear, openedAccounts } from '../../testing/follow-year';
import { twoYears } from '../../testing/two-years';
import { AREAS } from '../areas';
import { closeBooks } from '../reports/financial/closed-books';
import { saveInvoice } from '../sample/save-invoice';
import { stockBasis } from '../stock-basis';
import { Change } from '../writing/change';

/**
 * Expected both before a count and after it is taken back: an amount of null means that the old
 * year's own value stands.
 */
const UNTAKEN = { day: '2026-03-31', next_year: '2026-27', amount: null };

test('a counted closing stock goes to the new year, whose goods cost no more than it', async () => {
  const { lastFile, database: next, masters } = twoYears();
  const old = new Database(lastFile);
  onTestFinished(() => void old.close());
  const books = answeringBooks(old, AREAS);
  // Openings are in paise and the routes answer in rupees, hence the division. An account without
  // an opening counts as 0.
  const opened = () => {
    const openings = openedAccounts(next);
    return ['Opening Stock', 'Profit & Loss A/c'].map(name => ({
      name,
      amount: (openings.get(name) ?? 0) / 100,
    }));
  };
  // The result on the day before the new year starts holds nothing but its openings. Zero shows
  // that goods and opening stock have the same value, so that no profit or loss comes from the
  // taking over itself.
  const morning = () => closeBooks(next, { as_on_date: '2026-03-31', tax_mode: stockBasis(next) }).netResult;
  const valued = opened();
  const taken = async () => (await books.read('taken-stock')).data;
  const preview = async (query = '') => (await books.read(`taken-stock/openings${query}`)).data;
  expect(await taken()).toEqual(UNTAKEN);
  expect(await preview()).toEqual(valued);

  // A preview shows the new opening but writes none: the openings are still the old ones after it.
  const offered = await preview('?closing_stock=30000.55');
  expect(offered[0]).toEqual({ name: 'Opening Stock', amount: 30_000.55 });
  expect(opened()).toEqual(valued);
  await books.write('POST', 'taken-stock', { closing_stock: 30_000.55 });
  followYear(next, old);
  expect(opened()).toEqual(offered);
  expect(morning()).toBe(0);

  // A late purchase adds to the count at the same part of its cost.
  const [item, party] = [masters.items[0], masters.suppliers[0]];
  const [batch] = item?.batches ?? [];
  if (!item || !party || !batch) throw new Error('The sample has no goods.');
  const lines = [{ item, units: 40, batch }];
  saveInvoice(new Change(old), masters, { type: 'PIN', date: '2026-03-30', party, payment: 'credit', lines });
  followYear(next, old);
  const { amount } = await taken();
  // The exact amount depends on the cost of the purchase, so the test asks for a rise, and then
  // that both years agree on it.
  expect(amount).toBeGreaterThan(30_000.55);
  expect(opened()[0]?.amount).toBe(amount);
  expect(morning()).toBe(0);

  // A body without an amount takes the count back, and the opening is again what the old year's
  // own closing gives.
  await books.write('POST', 'taken-stock', {});
  followYear(next, old);
  const closed = closeBooks(old, { as_on_date: '2026-03-31', tax_mode: stockBasis(old) });
  expect(opened()[0]?.amount).toBe(closed.closingStock / 100);
  expect(await taken()).toEqual(UNTAKEN);
  expect(morning()).toBe(0);
  await expect(books.write('POST', 'taken-stock', { closing_stock: -1 })).rejects.toThrow('0 or more');
  // Comes last, since from here on taking a stock asks for the PIN.
  await books.write('PUT', 'admin-lock', { pin: '2468', current: '' });
  await expect(books.write('POST', 'taken-stock', {})).rejects.toMatchObject({ code: 'admin_lock_required' });
});
