/*
 * Checks in a real browser that enlarged text neither widens a page beyond a phone's screen nor
 * moves the chosen text size out of sight.
 */
import {
  getTrialBalance,
  type TrialBalanceEntry,
} from '@zarvo/native-contract/books/reports/financial/trial-balance';
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import './page.css';
import { setTextSize } from '~/runtime/appearance/text-size';
import { answered } from '~/testing/answered';
import { holdPhone } from '~/testing/hold-phone';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(async () => {
  // The size outlasts the app that a test opened, so it is put back.
  setTextSize('normal');
  await closeApp();
});

/**
 * A wide amount on purpose: 7451236.18 is shown as 74,51,236.18, grouped by three digits and then
 * by twos.
 */
const CASH: TrialBalanceEntry = {
  account_id: 'cash',
  account_name: 'Cash',
  account_type: 'Cash',
  period_debit: 7451236.18,
  period_credit: 7451236.18,
  opening_balance: 0,
  opening_balance_is_credit: false,
  closing_balance: 7451236.18,
  closing_balance_is_credit: false,
};

test.each([
  ['/', 'New Bill'],
  ['/reports/financial-reports/trial-balance', '74,51,236.18'],
  ['/reports/special-reports/product-monthly-purchases', 'Supplier'],
  ['/reports/special-reports/cash-discount', 'Disc %'],
  ['/settings/suggestions', 'Narrations'],
  ['/settings/text-size', 'Recommended'],
  ['/settings/keyboard', 'Day Status'],
])('with larger text, too, %s is no wider than a phone', async (address, text) => {
  await holdPhone();
  setTextSize('larger');
  await openApp(address, { answers: [answered(getTrialBalance, { data: { entries: [CASH] } })] });
  const main = () => document.querySelector('main')?.textContent ?? '';
  // Measured only once the expected text is there, since an empty screen would fit any width.
  await expect.poll(main).toContain(text);
  // scrollWidth exceeds clientWidth as soon as anything sticks out sideways.
  const { scrollWidth, clientWidth } = document.documentElement;
  expect(scrollWidth).toBe(clientWidth);
});

test('a text size chosen by the arrows stays in sight, however much it moves', async () => {
  await page.viewport(1024, 600);
  onTestFinished(() => page.viewport(1280, 800));
  const { screen } = await openApp('/settings/text-size');
  const huge = screen.getByRole('radio', { name: /Huge 4/ });
  await expect.element(screen.getByRole('radio', { name: /Normal/ })).toHaveFocus();
  // Seven steps lead from Normal to Huge 4.
  await userEvent.keyboard('{ArrowDown}'.repeat(7));
  await expect.element(huge).toHaveFocus();
  // 600 is the height of the window set above, so the option's lower edge must lie within it.
  await expect.poll(() => huge.element().getBoundingClientRect().bottom).toBeLessThan(600);
});
