/*
 * Drives the run of a bill read against the browser's own IndexedDB, Web Locks and
 * BroadcastChannel, with only `fetch` and the timeouts replaced. The stub keeps each request body
 * in `sent` and takes its reply from the front of `answers`, so a test fills `answers` before it
 * starts a read and compares keys afterwards. Other tabs are played from the same page, by taking
 * the lock of a key and writing to the database past the store. The store outlives a test, so each
 * one opens a ledger of its own.
 */
import type { BillReadResult } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { emptyPicture } from '~/testing/photographed-bill';
import { setApiBase } from '../books/api-base';
import { setControlSession } from '../control/control-account';
import { setActiveSession } from '../session/active-session';
import { clearBillRead, resumeBillRead, runBillRead, startBillRead } from './bill-read-run';
import { emptyPhotoBill } from './photo-bill';
import { photoBillKey } from './photo-bill-database';
import { readPhotoBill, writePhotoBill } from './photo-bill-records';
import { keepPhotoBill, loadPhotoBill, photoBillState, updatePhotoBill } from './photo-bill-store';
import { photoFromFile, turnPhoto } from './photos';

const RESULT: BillReadResult = {
  supplier_gstin: '',
  supplier_name: '',
  supplier_place: '',
  supplier_phone: '',
  supplier_address: '',
  supplier_pincode: '',
  invoice_number: 'A-1',
  invoice_date: '',
  buyer_gstin: '',
  lines: [],
  charges: [],
  totals: { taxable: 0, cgst: 0, sgst: 0, igst: 0, net: 0 },
  round_off: 0,
  checks: [],
  submissions: 1,
  retake: [],
  notes: '',
};

interface Sent {
  key: string;
  kind: string;
  images: { media_type: string; data: string }[];
}

/** What the books are asked, and how they answer: 0 for a line that is cut. */
let sent: Sent[] = [];
/**
 * One entry is used up per request. A number other than 0 is the status of an error response, an
 * object is laid over RESULT, and once the list is empty every request succeeds.
 */
let answers: (number | Partial<BillReadResult>)[] = [];

beforeEach(async () => {
  sent = [];
  answers = [];
  vi.stubGlobal('fetch', async (_: string, { body }: RequestInit) => {
    sent.push(JSON.parse(String(body)));
    const answer = answers.shift() ?? {};
    // A TypeError is what `fetch` rejects with when the network fails.
    if (answer === 0) throw new TypeError('Failed to fetch');
    if (typeof answer === 'number') return Response.json({ message: `No ${answer}` }, { status: answer });
    // The id counts requests: `r5` means that the fifth one was answered.
    return Response.json({ id: `r${sent.length}`, result: { ...RESULT, ...answer } });
  });
  setApiBase('http://127.0.0.1:4100');
  setControlSession({ token: 't', userId: 'u', email: 'a@b.in' });
  // A new ledger id is a new key in the database, so the load below finds no record and begins
  // with an empty bill.
  const year = {
    apiBaseUrl: 'http://127.0.0.1:4100',
    headers: {},
    storeId: 's',
    ledgerId: crypto.randomUUID(),
  };
  setActiveSession({ ...year, mode: 'managed_primary' });
  await loadPhotoBill();
  const photo = await photoFromFile(await emptyPicture(20, 10));
  updatePhotoBill(bill => ({ ...bill, photos: [photo] }));
  // This also clears the real timer that the update set for a later write, before the clock is
  // faked.
  await keepPhotoBill();
  // Retries wait for seconds; everything else goes at its own pace.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});

afterEach(() => {
  // A run whose key is no longer the current one ends at its next try, so nothing reaches into the
  // following test.
  clearBillRead();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const failure = () => photoBillState().failed;

/**
 * Turned photos no longer match `failed.photos`, so the next read can't take over the failed key.
 */
async function turnThePhoto() {
  const photos = await Promise.all(photoBillState().photos.map(turnPhoto));
  updatePhotoBill(bill => ({ ...bill, photos }));
}

test('a read is on disk before it is sent, goes out once, and its answer waits to be looked at', async () => {
  const reading = startBillRead();
  // The key is there already, since startBillRead sets `reading` before it first waits. The second
  // call below sees it and returns without sending.
  const { key } = photoBillState().reading ?? {};
  await Promise.all([reading, startBillRead()]);
  expect(sent).toMatchObject([{ kind: 'bill', key, images: [{ media_type: 'image/jpeg' }] }]);
  expect(photoBillState()).toMatchObject({ reading: null, unseen: true, answered: { id: 'r1' } });
  await keepPhotoBill();
  expect(await readPhotoBill(photoBillKey())).toMatchObject({ answered: { id: 'r1' } });
});

test('without an answer it is asked for again under its key, four times', async () => {
  // Four tries without an answer and a fifth that succeeds. The fifth is the last: another failure
  // there would end the read.
  answers = [0, 504, 0, 0, {}];
  const reading = startBillRead();
  for (const [attempt, waitMs] of [2_000, 5_000, 15_000, 30_000].entries()) {
    // The clock may move only once the pause has begun; locks and disk writes before it take real
    // time.
    await expect.poll(() => vi.getTimerCount()).toBe(1);
    expect(sent).toHaveLength(attempt + 1);
    await vi.advanceTimersByTimeAsync(waitMs);
  }
  await reading;
  expect(new Set(sent.map(({ key }) => key)).size).toBe(1);
  expect(photoBillState().answered?.id).toBe('r5');
});

test('the same photos go under the key that failed, turned ones and photos to take again under another', async () => {
  // 402 and 500 come with a message, so they end the read and keep its key for the second try. The
  // retake answer stores a fresh key beside the same photos, which the fourth read then uses.
  answers = [402, 500, { retake: [{ photo: 1, problem: 'The foot is dark', part: '' }] }, {}];
  await startBillRead();
  expect(failure()?.message).toBe('No 402');
  await startBillRead();
  await turnThePhoto();
  await startBillRead();
  expect(failure()?.message).toMatch(/not charged\)\. Photo 1: The foot is dark\.$/);
  await startBillRead();
  const [first, second, turned, last] = sent.map(({ key }) => key);
  expect(second).toBe(first);
  expect(new Set([first, turned, last]).size).toBe(3);
});

test('where no other photo would be better, nobody is asked for one', async () => {
  // Photo 0 stands for no photo in particular. As every item is of that kind and names a problem,
  // the message leaves out the request to take photos again.
  answers = [{ retake: [{ photo: 0, problem: 'enter it by hand', part: 'a table' }] }];
  await startBillRead();
  expect(failure()?.message).toBe('No photo shows a table: enter it by hand. This read was not charged.');
});

test('a read that was let go changes nothing, and one that a page left is taken up after the sign-in', async () => {
  const dropped = startBillRead();
  // The run is still waiting for the disk here, so it finds its read gone before anything is sent.
  clearBillRead();
  await dropped;
  expect(photoBillState()).toMatchObject({ answered: null, failed: null });

  setControlSession(null);
  const left = { key: 'left-behind', photos: '', since: 1 };
  updatePhotoBill(bill => ({ ...bill, reading: left }));
  resumeBillRead();
  expect(sent.map(({ key }) => key)).not.toContain('left-behind');
  // Nothing else is called: the account change itself makes the run module resume the read.
  setControlSession({ token: 't', userId: 'u', email: 'a@b.in' });
  await expect.poll(() => photoBillState().answered?.id).toBeTruthy();
  expect(sent.at(-1)?.key).toBe('left-behind');
});

test('photos that another tab sends are left to it, and its answer is taken over', async () => {
  const reading = { key: 'sent-elsewhere', photos: '', since: 1 };
  let end = () => {};
  const elsewhere = new Promise<void>(resolve => {
    end = resolve;
  });
  // Locks exclude each other within one page too, so this request can stand for another tab.
  void navigator.locks.request(`zarvo-bill-read:${reading.key}`, () => elsewhere);
  updatePhotoBill(bill => ({ ...bill, reading }));
  // With a change still unwritten, followOtherPages would keep this page's state and miss the
  // other answer.
  await keepPhotoBill();
  const waiting = runBillRead(reading);
  const { photos } = photoBillState();
  const answered = { id: 'theirs', result: RESULT };
  await writePhotoBill(photoBillKey(), { ...emptyPhotoBill, photos, answered });
  // Letting go of the lock gives `waiting` its turn. It reads the record first, finds no read
  // under way and doesn't send.
  end();
  await waiting;
  expect(photoBillState()).toMatchObject({ reading: null, answered: { id: 'theirs' } });
  expect(sent).toEqual([]);
});

test('while a tab waits to ask again, another may, and its answer ends the wait', async () => {
  answers = [0];
  const waiting = startBillRead();
  await expect.poll(() => vi.getTimerCount()).toBe(1);
  const key = photoBillState().reading?.key;
  const answered = { id: 'theirs', result: RESULT };
  // The lock is held only while asking, not during the pause. Were it still held, `lock` would be
  // null and so would `isFree`.
  const isFree = await navigator.locks.request(
    `zarvo-bill-read:${key}`,
    { ifAvailable: true },
    async lock =>
      lock &&
      writePhotoBill(photoBillKey(), { ...emptyPhotoBill, ...photoBillState(), reading: null, answered }),
  );
  expect(isFree).toBe(true);
  // A channel doesn't hear its own messages, but the store's channel of the same name does.
  const elsewhere = new BroadcastChannel('zarvo-photo-bill');
  elsewhere.postMessage(photoBillKey());
  await expect.poll(() => photoBillState().answered?.id).toBe('theirs');
  elsewhere.close();
  // The first pause of 2,000 ms runs out, and the run ends because its key is no longer current.
  await vi.advanceTimersByTimeAsync(2_000);
  await waiting;
  expect(sent).toHaveLength(1);
});
