import { getPartyOutstanding } from '@zarvo/native-contract/books/reports/outstanding/party-outstanding';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answered } from '~/testing/answered';
import { holdPhone } from '~/testing/hold-phone';
import { openApp } from '~/testing/open-app';

const CUSTOMERS = '/reports/special-reports/customer-outstanding-statement';
const SUPPLIERS = '/reports/special-reports/supplier-outstanding-statement';

const parties = Array.from({ length: 90 }, (_, place) => ({
  ...{ account_id: `p${place}`, account_name: `Party ${place + 1}`, city: 'TENALI', mobile: '' },
  ...{ account_type: 'Customer - Supplier', opening_balance: 0, opening_balance_is_credit: false },
  ...{ total_debits: 500, total_credits: 0, closing_balance: 500, closing_balance_is_credit: false },
}));

const openList = (address: string) =>
  openApp(address, {
    answers: [answered(getPartyOutstanding, { data: parties })],
  });

test('a list that is there at once begins at its current row, wherever the last page was scrolled to', async () => {
  const search = { start_date: '2026-04-01', end_date: '2026-06-30' };
  const { router } = await openList(
    `${SUPPLIERS}?start_date=${search.start_date}&end_date=${search.end_date}`,
  );
  const first = page.getByText('Party 1', { exact: true });
  await expect.element(first).toBeInViewport();
  await router.navigate({ to: CUSTOMERS, search });
  await expect.element(first).toBeInViewport();
  const scrolled = page.getByRole('treegrid', { name: 'Customer Outstanding' });
  scrolled.element().focus();
  await userEvent.keyboard('{End}');
  await expect.element(page.getByText('Party 90', { exact: true })).toBeInViewport();

  const rendered = new Promise(resolve => router.subscribe('onRendered', resolve));
  await router.navigate({ to: SUPPLIERS, search });
  await rendered;
  const list = page.getByRole('treegrid', { name: 'Supplier Outstanding' });
  expect(list.element().parentElement?.scrollTop).toBe(0);
});

test('a choice leaves the page where the thumb has moved it', async () => {
  await holdPhone();
  await openList(CUSTOMERS);
  const mark = page.getByRole('button', { name: 'Mark', exact: true }).first();
  await expect.element(mark).toBeVisible();
  window.scrollTo(0, 200);
  const { scrollY } = window;
  expect(scrollY).toBeGreaterThan(0);
  await userEvent.click(mark);
  await expect.element(page.getByText('1 marked')).toBeVisible();
  expect(window.scrollY).toBe(scrollY);
});
