/*
 * Checks that a bill read kept in the browser's database is taken up by the app on a screen other
 * than the photo page. One test stores the read before the app opens, the other while the app is
 * hidden. The books' answer is a refusal in both, and the band must tell of it. The store outlives
 * a test, so the cleanup has to reset it.
 */
import { readBill } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { endpoint } from '@zarvo/native-contract/endpoint';
import { Refusal } from '@zarvo/service/refusal';
import { afterEach, expect, test, vi } from 'vitest';
import * as z from 'zod/mini';
import '~/app/page.css';
import { emptyPhotoBill } from '~/runtime/photo-bill/photo-bill';
import { hasPhotoBill } from '~/runtime/photo-bill/photo-bill-database';
import { writePhotoBill } from '~/runtime/photo-bill/photo-bill-records';
import { keepPhotoBill, loadPhotoBill, resetPhotoBill } from '~/runtime/photo-bill/photo-bill-store';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered, lateAnswer } from '~/testing/answered';
import { holdPhone } from '~/testing/hold-phone';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(async () => {
  resetPhotoBill();
  // The emptied bill must be written before the last load, or that load could bring back the old
  // one.
  await keepPhotoBill();
  await closeApp();
  // With no year open the page lets go of the bill that it has read.
  await loadPhotoBill();
});

const YEAR = 'y1';

/** Reads of a bill whose photos are gone: the books' own check would refuse them before the test can answer. */
const emptyReads = endpoint(readBill.method, readBill.path, {
  body: z.object({ key: z.string() }),
}).answers();

test('a read that a page left is taken up on any screen, and tells there how it ended', async () => {
  await holdPhone();
  // Begun 65 seconds ago, so the clock starts at about 1:05; the pattern below leaves room up to
  // 1:59.
  const reading = { key: 'left-behind', photos: '', since: Date.now() - 65_000 };
  await writePhotoBill(YEAR, { ...emptyPhotoBill, reading });
  // Held back until the band has been seen in its reading state.
  const read = lateAnswer<Refusal>();
  const { screen, sent, path } = await openApp('/settings/text-size', {
    answers: [answered(emptyReads, () => read.promise)],
  });
  const band = screen.getByRole('status').filter({ hasText: 'Bill from photos' });
  await expect.element(band).toHaveTextContent(/reading the bill….*1:\d\d.*Open/);
  expect(await accessibilityFaults()).toEqual([]);
  // The same key goes out again, so the read is continued under its own name and not begun anew.
  await expect.poll(() => sent(emptyReads).map(({ body }) => body.key)).toEqual([reading.key]);

  read.resolve(new Refusal(402, 'The wallet is empty.'));
  await expect.element(band).toHaveTextContent(/the bill was not read.*Show/);
  await band.getByRole('button', { name: 'Dismiss' }).click();
  await expect.element(band).not.toBeInTheDocument();
  expect(path()).toBe('/settings/text-size');
  // A failure without photos is no bill to keep.
  await expect.poll(() => hasPhotoBill(YEAR)).toBe(false);
});

test('a read that began in another tab is taken up by the tab that comes to the front', async () => {
  // The page can't set its own visibility, so the getter is replaced and the event sent by hand.
  const visibility = vi.spyOn(document, 'visibilityState', 'get');
  const show = (state: DocumentVisibilityState) => {
    visibility.mockReturnValue(state);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  const { screen, sent } = await openApp('/settings/text-size', {
    answers: [answered(emptyReads, new Refusal(402, ''))],
  });
  // The app must be up before the record is written, or it would find the read at its start and
  // not on coming to the front.
  await expect.element(screen.getByRole('heading').first()).toBeVisible();
  show('hidden');
  const reading = { key: 'left-there', photos: '', since: Date.now() };
  // Written past the open app's store, as another tab would do it.
  await writePhotoBill(YEAR, { ...emptyPhotoBill, reading });
  show('visible');
  await expect.element(screen.getByText('Bill from photos: the bill was not read')).toBeVisible();
  expect(sent(emptyReads).map(({ body }) => body.key)).toEqual([reading.key]);
  visibility.mockRestore();
});
