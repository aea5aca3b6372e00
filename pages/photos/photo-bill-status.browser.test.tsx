import { afterEach, expect, test, vi } from 'vitest';
import '~/app/page.css';
import { emptyPhotoBill } from '~/runtime/photo-bill/photo-bill';
import { hasPhotoBill } from '~/runtime/photo-bill/photo-bill-database';
import { writePhotoBill } from '~/runtime/photo-bill/photo-bill-records';
import { keepPhotoBill, loadPhotoBill, resetPhotoBill } from '~/runtime/photo-bill/photo-bill-store';
import { accessibilityFaults } from '~/testing/accessibility';
import { holdPhone } from '~/testing/hold-phone';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(async () => {
  resetPhotoBill();
  await keepPhotoBill();
  await closeApp();
  // With no year open the page lets go of the bill that it has read.
  await loadPhotoBill();
});

const YEAR = 'y1';

test('a read that a page left is taken up on any screen, and tells there how it ended', async () => {
  await holdPhone();
  const reading = { key: 'left-behind', photos: '', since: Date.now() - 65_000 };
  await writePhotoBill(YEAR, { ...emptyPhotoBill, reading });
  let answer = (_: { status: number; body: unknown }) => {};
  const answered = new Promise<{ status: number; body: unknown }>(resolve => {
    answer = resolve;
  });
  const { screen, asked, path } = await openApp('/settings/text-size', {
    answer: ({ path }) => (path === '/api/zarvo/bill-reads' ? answered : undefined),
  });
  const band = screen.getByRole('status').filter({ hasText: 'Bill from photos' });
  await expect.element(band).toHaveTextContent(/reading the bill….*1:\d\d.*Open/);
  expect(await accessibilityFaults()).toEqual([]);
  await expect.poll(() => asked.filter(({ body }) => body.key === reading.key)).toHaveLength(1);

  answer({ status: 402, body: { message: 'The wallet is empty.' } });
  await expect.element(band).toHaveTextContent(/the bill was not read.*Show/);
  await band.getByRole('button', { name: 'Dismiss' }).click();
  await expect.element(band).not.toBeInTheDocument();
  expect(path()).toBe('/settings/text-size');
  // A failure without photos is no bill to keep.
  await expect.poll(() => hasPhotoBill(YEAR)).toBe(false);
});

test('a read that began in another tab is taken up by the tab that comes to the front', async () => {
  const visibility = vi.spyOn(document, 'visibilityState', 'get');
  const show = (state: DocumentVisibilityState) => {
    visibility.mockReturnValue(state);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  const { screen, asked } = await openApp('/settings/text-size', {
    answer: ({ path }) => (path === '/api/zarvo/bill-reads' ? { status: 402, body: {} } : undefined),
  });
  await expect.element(screen.getByRole('heading').first()).toBeVisible();
  show('hidden');
  const reading = { key: 'left-there', photos: '', since: Date.now() };
  await writePhotoBill(YEAR, { ...emptyPhotoBill, reading });
  show('visible');
  await expect.element(screen.getByText('Bill from photos: the bill was not read')).toBeVisible();
  expect(asked.filter(({ body }) => body.key === reading.key)).toHaveLength(1);
  visibility.mockRestore();
});
