import type { TrialBalanceEntry } from '@zarvo/native-contract/books/reports/financial/trial-balance';
import { afterEach, expect, test } from 'vitest';
import './page.css';
import { setTextSize } from '~/runtime/appearance/text-size';
import { holdPhone } from '~/testing/hold-phone';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(() => {
  setTextSize('normal');
  closeApp();
});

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
  await openApp(address, {
    answer: ({ path }) =>
      path.endsWith('/trial-balance') ? { body: { data: { entries: [CASH] } } } : undefined,
  });
  const main = () => document.querySelector('main')?.textContent ?? '';
  await expect.poll(main).toContain(text);
  const { scrollWidth, clientWidth } = document.documentElement;
  expect(scrollWidth).toBe(clientWidth);
});
