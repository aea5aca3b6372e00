/*
 * Saves bills from an office and from the main device at once while the line between them and the
 * service breaks at a chosen step, then checks that the books hold each bill once. The office
 * sends through the relay and repeats its save until it is told of success; the counter calls its
 * own engine directly. One shop serves all the cuts, so bills add up from round to round. A second
 * test leaves the line whole and follows printing, the admin PIN and the request log.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { type ColumnsByDay, recordsOfDays } from '@zarvo/native-contract/books/columns';
import type { DocumentRegisterRow } from '@zarvo/native-contract/books/documents/document-register';
import { printQuickBill } from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { listRequests } from '@zarvo/native-contract/books/request-log/request-log';
import { expect, test } from 'vitest';
import { registerAdminPinPrompt, setAdminUnlock } from '../../pages/runtime/books/admin-unlock';
import { apiBase } from '../../pages/runtime/books/api-base';
import { apiFetch } from '../../pages/runtime/books/books-client';
import { callBooks } from '../../pages/runtime/books/call-books';
import { mainDeviceProbe } from '../../pages/runtime/saves/main-device-probe';
import { RelayedSave } from '../../pages/runtime/saves/relayed-save';
import { openTwoCounters, type TwoCounters } from './two-counters';

const DAY = '2025-09-12';
const OUTWARD = '/api/zarvo/outward-invoice';
/**
 * The line compares these with method and path: the office sends its bill, the main device asks
 * for work, and it hands in its answer. A cut `before` keeps the request from the service; a cut
 * `after` lets the service handle it and loses the reply, so the sender cannot tell whether it
 * counted.
 */
const SAVE = /^POST \/.*\/live\//;
const FETCH = /^GET \/.*\/relay\//;
const ANSWER = /^POST \/.*\/relay\//;

/** What happens while the office sends its bill. */
const CUTS: readonly (readonly [what: string, cut: (shop: TwoCounters) => void])[] = [
  ['nothing', () => undefined],
  ['the bill does not reach the service', ({ line }) => line.cutAt(SAVE, 'before')],
  ['it does not reach the main device', ({ line }) => line.cutAt(FETCH, 'after')],
  ['the main device’s next question is lost', ({ line }) => line.cutAt(FETCH, 'before')],
  ['its answer does not reach the service', ({ line }) => line.cutAt(ANSWER, 'before')],
  ['it does not learn that the answer came', ({ line }) => line.cutAt(ANSWER, 'after')],
  ['the answer does not reach the office', ({ line }) => line.cutAt(SAVE, 'after')],
  [
    'the service starts again while it hands the bill out',
    ({ line, restartService }) => line.cutAt(FETCH, 'after', restartService),
  ],
  [
    'the service starts again before it has the answer',
    ({ line, restartService }) => line.cutAt(ANSWER, 'before', restartService),
  ],
  [
    'the main window starts again before it has the bill',
    ({ line, restartCounter }) => line.cutAt(FETCH, 'after', restartCounter),
  ],
  [
    'the main window starts again before it has answered',
    ({ line, restartCounter }) => line.cutAt(ANSWER, 'before', restartCounter),
  ],
];

/** A user who presses the save key until the bill is in the books, or until he is told what he waits for. */
async function saveBill(body: object, before: () => void | Promise<void>, until = /^$/): Promise<string[]> {
  // One guard serves all tries at this bill, as one page would. The short wait keeps the many
  // rounds quick.
  const guard = new RelayedSave({ ...mainDeviceProbe, wait: () => pause(50) }, () => 'F3');
  const told: string[] = [];
  let isSaved = false;
  // `before` runs ahead of every send, repeats included, so a caller that wants something done
  // once has to see to that itself.
  const send = async (headers: Record<string, string>) => {
    await before();
    return apiFetch(OUTWARD, { method: 'POST', body, headers });
  };
  const done = () => {
    isSaved = true;
  };
  const report = (message: string) => told.push(message);
  // The dash stands for nothing told yet. It matches neither of the patterns used here, so the
  // loop goes on.
  while (!isSaved && !until.test(told.at(-1) ?? '-')) {
    // A failed save becomes one more message, so the loop can test it against `until` and try
    // again.
    await guard.save({ noun: 'bill', send, done, report }).catch(error => report(error.message));
    await pause(20);
  }
  guard.dispose();
  return told;
}

/** The main device's own page, whose engine may end in the middle of its save. */
async function saveAtCounter(shop: TwoCounters, body: object, id: string): Promise<void> {
  for (;;) {
    // Asked for in every round, because a restarted engine may have another address and secret,
    // and there may be no session while it starts. The request id stays the same, so that a repeat
    // after a lost answer can be known as the same save.
    const session = shop.counter.sessions.getSession('tab');
    const answer =
      session &&
      (await fetch(session.apiBaseUrl + OUTWARD, {
        method: 'POST',
        headers: { ...session.headers, 'x-zarvo-request-id': id },
        body: JSON.stringify(body),
      }).catch(() => null));
    if (answer?.ok) return;
    await pause(20);
  }
}

async function booked(): Promise<DocumentRegisterRow[]> {
  const day = `start_date=${DAY}&end_date=${DAY}`;
  const { data } = await apiFetch<{ data: ColumnsByDay<DocumentRegisterRow> }>(
    `/api/zarvo/document-register?${day}`,
  );
  return recordsOfDays(data);
}

test('bills typed on two computers at once are booked once each, wherever the line breaks', async () => {
  const shop = await openTwoCounters();
  // The bills differ in the phone number alone, by which the register tells them apart: round 2
  // adds `office 2` and `counter 2`.
  const bill = shop.page.outwardBody(await shop.page.plainBill('SIN', DAY, 1));
  const billFor = (phone: string) => ({ ...bill, party: { ...bill.party, phone } });
  const typed: string[] = [];
  for (const [index, [what, cut]] of CUTS.entries()) {
    let isCut = false;
    // A cut at every try would set a new trap for each repeat, and the save might never get
    // through.
    const cutOnce = () => {
      if (!isCut) cut(shop);
      isCut = true;
    };
    const phones = [`office ${index}`, `counter ${index}`] as const;
    typed.push(...phones);
    await Promise.all([
      saveBill(billFor(phones[0]), cutOnce),
      saveAtCounter(shop, billFor(phones[1]), `counter-${index}`),
    ]);
    // A cut may spring only after both saves are done, as when the main device's next question is
    // lost. Waiting for it here keeps it out of the following round.
    await expect.poll(() => shop.line.isWhole, { message: what }).toBe(true);
    // Compares with the bills of all rounds so far, so one that is booked twice or goes missing
    // later is noticed too. Sorting leaves open which computer came first.
    expect((await booked()).map(({ phone }) => phone).sort(), what).toEqual(typed.toSorted());
  }
  const numbers = (await booked()).map(row => row.series_number).sort((a, b) => a - b);
  // Eleven rounds of two make 22 bills. If the first has number 5, the rest must run to 26 without
  // a gap, so no repeated save has used up a number.
  expect(numbers).toEqual(typed.map((_, index) => (numbers[0] ?? 0) + index));
  const actor = { name: 'Asha', email: 'asha@shop.example', device: 'Office' };
  expect(shop.saves[0]).toMatchObject({ kind: 'invoice', ids: [expect.any(String)], actor });
  const announced = shop.saves.flatMap(({ ids }) => ids);
  // A save announced twice would show here as a repeated id.
  expect(announced).toEqual([...new Set(announced)]);

  // Told that nothing was saved, the user gives up; the main device never hears of the bill.
  const told = await saveBill(billFor('given up'), () => shop.counter.sessions.shutdown(), /^Counter is off/);
  expect(told.at(-1)).toBe('Counter is offline or does not have this year open. Try again once it is there.');
  await shop.restartCounter();
  // The books cannot be read until the counter is back, so a failed call counts as an empty
  // register and is tried again. The count must then be the same as before the bill that was given
  // up.
  await expect.poll(() => booked().catch(() => [])).toHaveLength(typed.length);
});

test('the office prints its bill at the counter, changes it after typing the PIN once, and the log says so', async () => {
  // Nothing gets lost here: the usual waits leave a busy computer its time.
  const { page, counter } = await openTwoCounters({ relayWaits: {} });
  const bill = await page.plainBill('SIN', DAY, 1);
  const { data } = await apiFetch<{ data: { invoiceID: string } }>(OUTWARD, {
    method: 'POST',
    body: page.outwardBody(bill),
  });
  const printed: string[] = [];
  // Takes the printer's place before the office prints: it fetches the page to be printed from the
  // counter's engine and keeps its text, in which the customer's name must stand.
  counter.host.setRelayedPrinter(async (engine, route) => {
    const paper = await fetch(`${engine?.baseUrl}${route}`, {
      headers: { 'x-zarvo-runtime-secret': engine?.secret ?? '' },
    });
    printed.push(await paper.text());
  });
  const print = await callBooks(printQuickBill, { body: { invoice_id: data.invoiceID }, quiet: true });
  expect([print.printed, printed]).toEqual([true, [expect.stringContaining(bill.draft.party.name)]]);

  await apiFetch('/api/zarvo/admin-lock', { method: 'PUT', body: { pin: '4711', current: '' } });
  let asked = 0;
  // Answers the PIN prompt as a user would and keeps the token with `setAdminUnlock`. The second
  // change finds it there, which is why `asked` must end at one.
  const stop = registerAdminPinPrompt(async () => {
    asked += 1;
    const unlock = await apiFetch<{ token: string; idle_seconds: number }>('/api/zarvo/admin-lock/unlock', {
      method: 'POST',
      body: { pin: '4711' },
    });
    setAdminUnlock(apiBase(), unlock.token, unlock.idle_seconds);
    return unlock.token;
  });
  for (const transport of ['Lorry', 'Van']) {
    // Opened afresh each time, so the second change builds on what the first one saved.
    const saved = await page.openBill(data.invoiceID);
    await page.save({ ...saved, draft: { ...saved.draft, transport } });
    expect(await apiFetch(`/api/zarvo/invoice/${data.invoiceID}`)).toMatchObject({ transport });
  }
  expect(asked).toBe(1);
  // The prompt is registered for the whole module, not for this shop, so it is taken back.
  stop();

  const times = { from: '2000-01-01T00:00:00.000Z', to: '2999-01-01T00:00:00.000Z' };
  const log = await callBooks(listRequests, { query: times });
  // The log must name the office and its user although the counter's engine did the work, and
  // `via` must tell that the request came by relay.
  expect(log.data.items[0]).toMatchObject({
    route: 'PUT /api/zarvo/invoice/{invoice_id}',
    outcome: 'done',
    user_name: 'Asha',
    device_label: 'Office',
    via: 'relay',
    changes: expect.arrayContaining([
      expect.objectContaining({ op: 'changed', table: 'invoice_master', ids: [data.invoiceID] }),
    ]),
  });
  expect(log.data.items).toContainEqual(
    expect.objectContaining({ route: 'POST /api/zarvo/quick-bill/print', device_label: 'Office' }),
  );
});
