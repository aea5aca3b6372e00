/*
 * Opens reports that need an account, item, product or supplier from their bare addresses and
 * checks that each asks for a choice instead of showing totals of nothing. Each pair holds an
 * address and the exact text expected there.
 */
import { listConsolidatedAccounts } from '@zarvo/native-contract/books/linked-companies/consolidated-accounts';
import { expect, test } from 'vitest';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

test.each([
  ['/reports/financial-reports/ledger', 'No account chosen'],
  ['/reports/financial-reports/multi-ledger', 'No accounts chosen'],
  ['/reports/financial-reports/interest-report', 'No account chosen'],
  ['/reports/financial-reports/consolidated-ledger', 'No account chosen'],
  ['/reports/special-reports/purchase-due-dates', 'No supplier chosen'],
  ['/reports/stock-reports/ledger', 'Choose an item to see its ledger.'],
  ['/reports/stock-reports/batch-sales', 'No item chosen'],
  ['/reports/stock-reports/account-wise-stock-movement', 'No account chosen'],
  ['/reports/analytical-reports/product-vs-customer-sales', 'No product chosen'],
  ['/reports/analytical-reports/supplier-vs-product-purchases', 'No supplier chosen'],
  ['/stock/godowns?view=transfers', 'No item chosen'],
])('%s adds up nothing before there is a choice', async (address, says) => {
  // The consolidated accounts are answered with an empty list for all addresses, though only some
  // may ask for them.
  const { screen } = await openApp(address, {
    answers: [answered(listConsolidatedAccounts, { data: [] })],
  });
  // Waiting for the message comes first; on a page not yet drawn, the check for missing totals
  // would pass without proving anything.
  await expect.element(screen.getByText(says, { exact: true })).toBeVisible();
  // The pattern isn't anchored, so '0.00' is also found within '10.00': no amount ending that way
  // may appear.
  expect(screen.container.textContent).not.toMatch(/Total · 0|0\.00/);
});
