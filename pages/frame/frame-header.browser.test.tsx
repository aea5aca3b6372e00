/*
 * Checks the header in the running app: that its height doesn't change when the company's name and
 * year arrive, on both layouts, and that the page finder accepts a pasted link of this app but not
 * one from elsewhere.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { lateAnswer, recorded } from '~/testing/answered';
import { holdPhone } from '~/testing/hold-phone';
import { openApp } from '~/testing/open-app';
import { COMPANY_INFO } from '~/testing/usual-answers';

test.each(['a computer', 'a phone'])(
  'on %s the header is as high before it knows its company',
  async device => {
    // The phone must be set up before the app opens, so that the first layout is already the
    // phone's.
    if (device === 'a phone') await holdPhone();
    // Keeps the company's answer back until `resolve`, which gives time to measure the header
    // without it.
    const company = lateAnswer<typeof COMPANY_INFO>();
    const { screen } = await openApp('/settings/text-size', {
      answers: [recorded('company_info', () => company.promise)],
    });
    const header = screen.getByRole('banner').first();
    await expect.element(header).toBeVisible();
    const before = header.element().clientHeight;
    company.resolve(COMPANY_INFO);
    // Waiting for the year proves that the company has been drawn before the height is taken
    // again.
    await expect.element(header.getByText('[01/04/2026 To 31/03/2027]')).toBeVisible();
    expect(header.element().clientHeight).toBe(before);
  },
);

test('a copied link opens from “Go to”, since no other browser has these pages', async () => {
  const { screen, router } = await openApp('/');
  await userEvent.keyboard('{Alt>}{Shift>}m{/Shift}{/Alt}');
  const search = screen.getByRole('searchbox', { name: 'Find a page or report' });
  await expect.element(search).toHaveFocus();
  const address = '/settings/text-size?from=a-link';
  // The path is the same in both links; only the origin differs, so the origin alone decides that
  // nothing is found here.
  await search.fill(`https://elsewhere.example${address}`);
  await expect.element(screen.getByText('No pages found.')).toBeVisible();
  await search.fill(location.origin + address);
  await expect.element(screen.getByText('The copied link')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => router.state.location.pathname).toBe('/settings/text-size');
});
