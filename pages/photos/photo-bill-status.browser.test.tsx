import { afterEach, expect, test } from 'vitest';
import '~/app/page.css';
import { emptyPhotoBill } from '~/runtime/photo-bill/photo-bill';
import { hasPhotoBill } from '~/runtime/photo-bill/photo-bill-database';
import { writePhotoBill } from '~/runtime/photo-bill/photo-bill-records';
import { resetPhotoBill } from '~/runtime/photo-bill/photo-bill-store';
import { accessibilityFaults } from '~/testing/accessibility';
import { holdPhone } from '~/testing/hold-phone';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(() => {
  resetPhotoBill();
  closeApp();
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
