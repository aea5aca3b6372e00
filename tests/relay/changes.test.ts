/*
 * Checks that news of a change reaches the tabs of both computers, whichever of them made it.
 * `shop.changes` gathers what was heard as pairs of device and message; the test empties it, makes
 * a change and polls for the table's name. The last part loses one such message on the line and
 * expects the next change to make up for it.
 */
import type { ListedEntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import { expect, test } from 'vitest';
import { apiFetch } from '../../pages/runtime/books/books-client';
import { openTwoCounters, type TwoCounters } from './two-counters';

const SOON_MS = 2000;
const DRAFT = {
  family: 'bill',
  kind: 'SIN',
  document_id: '',
  number: '',
  party: 'Ravi',
  lines: 1,
  amount: 100,
  opener: { path: '/', search: {} },
  value: {},
  source: null,
  revision: 0,
};

/** How long it took until a device's tabs heard of a change of this table. */
async function heardAfter({ changes }: TwoCounters, device: string, table: string): Promise<number> {
  // The clock starts when the change has already been answered, and for the second device after
  // the first has heard. Polling every 5 ms keeps the waiting itself out of the result.
  const begunAt = performance.now();
  const heard = () => changes.some(([who, { tables }]) => who === device && tables.includes(table));
  await expect.poll(heard, { interval: 5 }).toBe(true);
  return performance.now() - begunAt;
}

test('every computer hears within two seconds what was changed on any, and of a draft as that alone', async () => {
  const shop = await openTwoCounters();
  // Opening the books changes none of these, so that nothing earlier is heard in place of them.
  const narration = { kind: 'narration', label: 'For July' };
  const atOffice = () => apiFetch('/api/zarvo/reference-options', { method: 'POST', body: narration });
  const atCounter = () => shop.counter.request('POST', 'zarvo/reference-options', narration);

  for (const change of [atOffice, atCounter]) {
    // Emptied in place, as `heardAfter` reads this same array; what the previous round left would
    // otherwise count as heard.
    shop.changes.length = 0;
    await change();
    for (const device of ['counter', 'office']) {
      expect(await heardAfter(shop, device, 'reference_options')).toBeLessThan(SOON_MS);
    }
  }

  shop.changes.length = 0;
  await apiFetch('/api/zarvo/entry-drafts/abcdefghijklmno', { method: 'PUT', body: DRAFT, quiet: true });
  for (const device of ['counter', 'office']) await heardAfter(shop, device, 'entry_drafts');
  const ofDraft = shop.changes.filter(([, { tables }]) => tables.includes('entry_drafts'));
  // One entry for each device: a message that named a further table, or a second message about the
  // draft, would make the list longer.
  expect(ofDraft.flatMap(([, { tables }]) => tables)).toEqual(['entry_drafts', 'entry_drafts']);

  const { data } = await apiFetch<{ data: ListedEntryDraft[] }>('/api/zarvo/entry-drafts');
  expect(data).toMatchObject([
    { party: 'Ravi', typist: { device: 'Office', device_id: expect.stringMatching(/./) } },
  ]);

  // What the service missed comes with the next news.
  shop.changes.length = 0;
  // Drops the next report of a change before it reaches the service, which restarts meanwhile.
  // `isWhole` below proves that the cut took place.
  shop.line.cutAt(/^POST \/.*\/changes\//, 'before', shop.restartService);
  await atCounter();
  await heardAfter(shop, 'office', 'reference_options');
  expect(shop.line.isWhole).toBe(true);
});
