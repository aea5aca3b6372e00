/*
 * Checks that a year opened in connected mode, from another computer or from a phone, can be
 * written although the counter's screen shows a different one. The new year is made directly in
 * the control service's database, then opened and written to from the chosen device. At the end
 * the counter opens that year itself and has to find the value, which shows that it went into the
 * main device's books.
 */
import { Controller } from '@zarvo/native-runtime/controller';
import { expect, onTestFinished, test } from 'vitest';
import { makeYear } from '../../control/src/companies/make-year';
import { openTwoCounters } from './two-counters';

test.each(['computer', 'phone'])(
  'a year that only another %s has open is opened on the main device',
  async kind => {
    const shop = await openTwoCounters();
    const { storeId } = shop.year;
    const now = () => Date.parse('2027-04-02T04:00:00Z');
    const { database, pages } = shop.control;
    await makeYear({ database, pages, now }, { store: storeId });
    const ledgers = database.prepare('SELECT id FROM ledgers WHERE store = ? ORDER BY fy_start').pluck();
    const newest = String(ledgers.all(storeId).at(-1));
    // Had no year been added, the newest would be the one that the counter already has open, and
    // the rest would prove nothing.
    expect(newest).not.toBe(shop.year.ledgerId);

    const { office, counter } = shop;
    // The page of a phone has a controller of its own, and no desktop process that looks after its years.
    const phone = new Controller(office.host.fork());
    onTestFinished(() => phone.closeLedger());
    const opening = { storeId, ledgerId: newest, mode: 'connected' } as const;
    const { apiBaseUrl, headers } = await (kind === 'phone'
      ? phone.openLedger(opening)
      : office.sessions.openLedger('new year', opening));
    const save = () =>
      fetch(`${apiBaseUrl}/api/zarvo/company-particulars`, {
        ...{ method: 'PUT', headers },
        body: JSON.stringify({ place: 'Tenali' }),
      });
    // The main device may not have the year open at the first try. Repeating is harmless, as each
    // PUT sets the same place.
    await expect.poll(async () => (await save()).ok).toBe(true);

    // The counter's own tab stays in its year.
    expect(counter.sessions.getSession('tab')?.ledgerId).toBe(shop.year.ledgerId);
    const { ledgerId } = await counter.sessions.openLedger('tab', {
      storeId,
      ledgerId: newest,
      mode: 'local',
    });
    expect(ledgerId).toBe(newest);
    const { items } = await counter.request('GET', 'collections/company_info/records?perPage=200');
    expect(items.find(({ key }: { key: string }) => key === 'place').value).toBe('Tenali');
  },
);
