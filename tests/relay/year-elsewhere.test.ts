import { expect, test } from 'vitest';
import { makeYear } from '../../control/src/companies/make-year';
import { openTwoCounters } from './two-counters';

test('a year that only another computer has open is opened on the main device by itself', async () => {
  const shop = await openTwoCounters();
  const { storeId } = shop.year;
  const now = () => Date.parse('2027-04-02T04:00:00Z');
  const { database, pages } = shop.control;
  await makeYear({ database, pages, now }, { store: storeId });
  const ledgers = database.prepare('SELECT id FROM ledgers WHERE store = ? ORDER BY fy_start').pluck();
  const newest = String(ledgers.all(storeId).at(-1));
  expect(newest).not.toBe(shop.year.ledgerId);

  const { office, counter } = shop;
  await office.sessions.openLedger('new year', { storeId, ledgerId: newest, mode: 'connected' });
  const save = () => office.request('PUT', 'zarvo/company-particulars', { place: 'Tenali' }, 'new year');
  await expect.poll(() => save().then(() => 'saved', String)).toBe('saved');

  // The counter's own tab stays in its year.
  expect(counter.sessions.getSession('tab')?.ledgerId).toBe(shop.year.ledgerId);
  const { ledgerId } = await counter.sessions.openLedger('tab', { storeId, ledgerId: newest, mode: 'local' });
  expect(ledgerId).toBe(newest);
  const { items } = await counter.request('GET', 'collections/company_info/records?perPage=200');
  expect(items.find(({ key }: { key: string }) => key === 'place').value).toBe('Tenali');
});
