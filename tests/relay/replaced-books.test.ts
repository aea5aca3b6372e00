/*
 * Checks that what was typed at the office outlives the books it went to, when older ones replace
 * them, and is booked once. One bill is left as a draft and another is sent but its answer lost;
 * then the books are replaced, the draft is put back and the second bill is pressed again. The
 * office's page code runs in this process, so drafts, saves and the register take the same relayed
 * way. A last test measures how soon the closing of the main device is heard of.
 */
import { setTimeout as pause } from 'node:timers/promises';
import type { ListedEntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import { MAIN_DEVICE_MOVED } from '@zarvo/native-contract/dated-tables';
import { expect, test } from 'vitest';
import type { ControlServiceOptions } from '../../control/src/service';
import { apiFetch } from '../../pages/runtime/books/books-client';
import { YearBooks } from '../../pages/runtime/books/open-books';
import { EntryDraftKeeper } from '../../pages/runtime/drafts/draft-keeper';
import { EntryDraftsApi } from '../../pages/runtime/drafts/entry-drafts-api';
import { mainDeviceProbe } from '../../pages/runtime/saves/main-device-probe';
import { RelayedSave } from '../../pages/runtime/saves/relayed-save';
import { openTwoCounters, type TwoCounters } from './two-counters';

const DAY = '2025-09-12';
const OUTWARD = '/api/zarvo/outward-invoice';
const SAVE = /^POST \/.*\/live\//;
const SAVED_STATE = /^GET \/.*\/live-requests\//;
const SOON_MS = 2000;

/** An entry as it stands on the office's screen. */
async function typeBill(party: string) {
  const keeper = new EntryDraftKeeper(new EntryDraftsApi(new YearBooks()), 'bill');
  const opener = { path: '/transactions/invoice-outward/new', search: {} };
  keeper.touch();
  keeper.stage({ party }, { kind: 'SIN', document_id: '', number: '', party, lines: 1, amount: 1, opener });
  expect(await keeper.flush()).toBe(true);
  // One guard and one keeper serve every press of a bill, so a second press meets what the first
  // one left behind.
  const guard = new RelayedSave({ ...mainDeviceProbe, wait: () => pause(50) }, () => 'F3');
  /** What F3 tells; empty once the bill is booked. */
  const press = (body: object) =>
    guard
      .save({
        noun: 'bill',
        // What the keeper passes as `manner` is spread last, so it travels with the booking and
        // wins over the method and body given here.
        send: headers =>
          keeper.finishWith(headers, manner => apiFetch(OUTWARD, { method: 'POST', body, ...manner })),
        done: () => undefined,
        report: () => undefined,
      })
      .then(() => '', String);
  return { keeper, press };
}

const listDrafts = async () =>
  (await apiFetch<{ data: ListedEntryDraft[] }>('/api/zarvo/entry-drafts')).data.map(({ party }) => party);
const countBills = async () => {
  const register = await apiFetch<object>(`/api/zarvo/document-register?start_date=${DAY}&end_date=${DAY}`);
  // Text split at n matches gives n + 1 pieces: one booked bill makes two pieces and counts as 1.
  // The word is found because the test puts it into the party's phone.
  return JSON.stringify(register).split('Unanswered').length - 1;
};

/** Older books take the place of those that the office has worked with. */
const REPLACEMENTS: readonly (readonly [
  string,
  Partial<ControlServiceOptions>,
  (shop: TwoCounters, backupId: string) => Promise<unknown>,
])[] = [
  [
    'another computer takes over',
    // It waits for the right of the main device to end.
    { leaseMs: 3000 },
    async shop => {
      await shop.counter.sessions.shutdown();
      await shop.takeOver();
    },
  ],
  [
    'the main one restores a backup',
    {},
    async ({ counter, year }, backupId) => {
      await counter.call('restore', { ...year, backupId });
      await counter.sessions.openLedger('tab', { ...year, mode: 'local' });
    },
  ],
];

test.each(REPLACEMENTS)('what stands on a screen is booked once where %s', async (_, options, replace) => {
  const shop = await openTwoCounters(options);
  const bill = shop.page.outwardBody(await shop.page.plainBill('SIN', DAY, 1));
  const body = { ...bill, party: { ...bill.party, phone: 'Unanswered' } };
  // The backup is made before anything is typed, so the books that come back know neither the
  // drafts nor the bill.
  const { id: backupId } = Object(await shop.counter.call('backup', shop.year));

  const typed = await typeBill('Typed');
  const unanswered = await typeBill('Unanswered');
  shop.line.cutAt(SAVE, 'after');
  // The first cut loses the answer to a save that was booked; this one also stops the question of
  // what became of it. So the press can't confirm the bill, though the register already has it.
  shop.line.cutAt(SAVED_STATE, 'before');
  expect(await unanswered.press(body)).toContain('could not confirm');
  expect(await countBills()).toBe(1);

  // Emptied in place, because the computers push into this same array. News from before the
  // replacement would otherwise end the wait below too early.
  shop.changes.length = 0;
  await replace(shop, backupId);
  const replaced = () => shop.changes.some(([device, { books }]) => device === 'office' && books);
  await expect.poll(replaced).toBe(true);
  expect(await countBills()).toBe(0);
  expect(await typed.keeper.recover()).toBe(true);
  expect(await listDrafts()).toContain('Typed');

  // Each try presses again, and a refusal comes back as text, so only a booked bill ends the wait.
  // The count after it shows that the tries together booked one.
  await expect.poll(() => unanswered.press(body)).toBe('');
  expect(await countBills()).toBe(1);
  expect(await listDrafts()).toEqual(['Typed']);
});

test('a main device that closes says so', async () => {
  const shop = await openTwoCounters();
  shop.changes.length = 0;
  // Taken before the shutdown, so the time allowed covers the closing itself as well as the news
  // of it.
  const closedAt = performance.now();
  await shop.counter.sessions.shutdown();
  const heard = () => shop.changes.some(([, { tables }]) => tables.includes(MAIN_DEVICE_MOVED));
  await expect.poll(heard, { interval: 5 }).toBe(true);
  expect(performance.now() - closedAt).toBeLessThan(SOON_MS);
  expect(await mainDeviceProbe.ping()).toEqual({
    refusal: 'Counter is offline or does not have this year open. Try again once it is there.',
  });
  await shop.restartCounter();
  // A ping gives an object with a refusal while the main device is away, and a number once it
  // answers again.
  await expect.poll(() => mainDeviceProbe.ping()).toBeTypeOf('number');
});
