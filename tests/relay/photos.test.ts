/*
 * Sends six photos of a bill from the office's page through the service to the main device, with
 * the line cut at another point in each round, and checks that a bill is read once and charged
 * once. A round arms its cut, repeats one request under a key of its own until an answer comes,
 * then waits for the line to be whole. All rounds share one shop, so the count of reads and the
 * wallet run on from one to the next.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { sampleRead } from '@zarvo/bill-model/bill-read/sample-read';
import { readBill } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { values } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { addMoney } from '../../control/src/accounts/wallet';
import { NEW_COMPANY } from '../../control/testing/shop';
import { callBooks } from '../../pages/runtime/books/call-books';
import { mainDeviceProbe } from '../../pages/runtime/saves/main-device-probe';
import { sendRelayed } from '../../pages/runtime/saves/send-relayed';
import { openTwoCounters, type TwoCounters } from './two-counters';

const SENT = /^POST \/.*\/live\//;
const FETCHED = /^GET \/.*\/relay\//;
const ASKED = /^POST \/api\/control\/stores\/[^/]+\/bill-reads$/;
const ANSWERED = /^POST \/.*\/relay\//;

/**
 * A request can be lost in two ways: cut 'before', SENT never reaches the service; cut 'after', it
 * arrives and only its answer is lost.
 */
const CUTS: readonly (readonly [what: string, cut: (shop: TwoCounters) => void])[] = [
  ['nothing', () => undefined],
  ['the photos do not reach the service', ({ line }) => line.cutAt(SENT, 'before')],
  ['they do not reach the main device', ({ line }) => line.cutAt(FETCHED, 'after')],
  ['what was read does not reach the main device', ({ line }) => line.cutAt(ASKED, 'after')],
  ['its answer does not reach the service', ({ line }) => line.cutAt(ANSWERED, 'before')],
  ['the answer does not reach the office', ({ line }) => line.cutAt(SENT, 'after')],
  [
    'the service starts again before it has the answer',
    ({ line, restartService }) => line.cutAt(ANSWERED, 'before', restartService),
  ],
];

const LARGEST_PHOTO_BYTES = 800_000;

/**
 * In base64 a photo of 800,000 bytes becomes 1,066,668 characters, so six make a body of about 6.4
 * MB.
 */
const sixPhotos = (bytes: number) =>
  Array.from({ length: 6 }, () => ({
    media_type: 'image/jpeg' as const,
    data: Buffer.alloc(bytes, 7).toString('base64'),
  }));

/** As the page does: without an answer it asks again, under the same key. */
async function readPhotos(key: string, photoBytes: number) {
  const probe = { ...mainDeviceProbe, wait: () => pause(50) };
  const body = { kind: 'bill' as const, images: sixPhotos(photoBytes), key };
  // The loop has no limit of its own: a failure becomes null, and the same body with the same key
  // goes out again until the test times out.
  for (;;) {
    const answer = await sendRelayed(
      headers => callBooks(readBill, { body, headers, quiet: true }),
      probe,
    ).catch(() => null);
    if (answer) return answer;
    await pause(50);
  }
}

test('photos of a bill are read through the main device and charged once, wherever the line breaks', async () => {
  let reads = 0;
  const shop = await openTwoCounters({
    billReadPaise: 250,
    readPhotos: async photos => {
      reads += 1;
      return sampleRead({ invoice_number: `bill ${reads}`, notes: `${photos.length} photos` }).result;
    },
  });
  addMoney(shop.control, NEW_COMPANY.email, 100_00);
  for (const [index, [what, cut]] of CUTS.entries()) {
    cut(shop);
    const { result } = await readPhotos(`photos-of-bill-${index}`, index ? 100 : LARGEST_PHOTO_BYTES);
    // A repeat that read the photos afresh would raise the count: the third round expects "bill 3"
    // and would get "bill 4", or the next round would be one ahead.
    expect([result.invoice_number, result.notes], what).toEqual([`bill ${index + 1}`, '6 photos']);
    await expect.poll(() => shop.line.isWhole, { message: what }).toBe(true);
  }
  const charges = values(shop.control.database, 'SELECT amount FROM wallet_entries WHERE credit = 0');
  // Seven rounds make seven charges of 250, 1,750 in all, well within the 10,000 paid in above.
  expect(charges).toEqual(CUTS.map(() => 250));
});
