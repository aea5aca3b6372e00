/*
 * Drives two reports in a real browser with fixed answers in place of the books, and checks by the
 * address where each Enter leads. The first test goes from a month to its bills and on to a single
 * bill, the second narrows monthly sales to one area. Both share the answers below, and both wait
 * for a row to be visible before any key is pressed, since keys sent earlier would find no list.
 */
import {
  type BillWiseAnswer,
  getBillWiseSales,
} from '@zarvo/native-contract/books/reports/analytics/bill-wise';
import { type DaySales, getDayToDaySales } from '@zarvo/native-contract/books/reports/analytics/day-to-day';
import { getExtraOptions } from '@zarvo/native-contract/books/reports/analytics/extra-options';
import {
  getMonthlyCustomerSales,
  type MonthlyRow,
} from '@zarvo/native-contract/books/reports/analytics/monthly';
import { noMonths } from '@zarvo/values/months';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

/**
 * The days lie in two months, so the month view has a row for May below the one for April.
 */
const days = ['2026-04-20', '2026-05-02'].map(
  (date): DaySales => ({
    ...{ date, credit_sales: 70, cash_sales: 0, card_sales: 0, total_sales: 70 },
  }),
);
/**
 * Bills come as columns: the entries at the same place in every list make up one bill, so a second
 * bill needs an entry in each list.
 */
const bills: BillWiseAnswer['data']['bills'] = {
  ...{ invoice_id: ['bill1'], invoice_number: ['P-1'], date: ['2026-04-20'], party_name: ['Ravi'] },
  ...{ city: [''], series: ['P-'], series_id: ['s1'], payment_mode: ['credit'] },
  ...{ trade_channel: ['wholesale'], analysis_amount: [70], net_amount: [70] },
};
/**
 * Only April differs from noMonths. An empty group_name stands for a customer without an area.
 */
const customer = (name: string, group_name: string): MonthlyRow => ({
  ...{ ...noMonths(), id: name.toLowerCase(), name, group_name, apr: 5 },
});

const answers = [
  answered(getExtraOptions, { data: { manufacturers: [] } }),
  answered(getDayToDaySales, { data: days }),
  answered(getBillWiseSales, { data: { bills, series: [{ id: 's1', name: 'P-' }] } }),
  answered(getMonthlyCustomerSales, { data: { rows: [customer('Ravi', ''), customer('Anil', 'TENALI')] } }),
];

const INTO_LIST = '{Control>}{ArrowDown}{/Control}';

test('a month of sales opens on its bills with the same choices, as far as the period goes, and these on the bill', async () => {
  // The period starts and ends within a month, so that cutting a month to the period can be seen:
  // April opens from the 10th, not from the 1st, and ends on the 30th.
  const period = 'start_date=2026-04-10&end_date=2026-06-20';
  const { router } = await openApp(
    `/reports/analytical-reports/day-to-day-sales?view=month&pay=credit&${period}`,
    { answers },
  );
  const months = page.getByRole('grid', { name: 'Day to Day Sales' });
  await expect.element(months.getByText('APRIL')).toBeVisible();
  await userEvent.keyboard(`${INTO_LIST}{Home}{Enter}`);
  const bills = page.getByRole('treegrid', { name: 'Bill wise Analysis' });
  await expect.element(bills.getByText('Ravi')).toBeVisible();
  expect(router.state.location.search).toMatchObject({
    ...{ start_date: '2026-04-10', end_date: '2026-04-30', pay: 'credit' },
  });
  // The last row is the only bill, below the heading of its day. On the heading Enter would open
  // nothing.
  await userEvent.keyboard(`${INTO_LIST}{End}{Enter}`);
  await expect.poll(() => router.state.location.pathname).toBe('/transactions/invoices/bill1');
});

test('Enter on an area shows its customers alone, and nothing happens on those without one', async () => {
  const { router } = await openApp('/reports/special-reports/customer-monthly-sales', { answers });
  const list = page.getByRole('grid', { name: 'Customer Monthly Sales' });
  await expect.element(list.getByText('* General')).toBeVisible();
  // End goes to the last customer, and one step up is the heading of those without an area, whose
  // id is "group:" with nothing after it. Anil still being listed shows that Enter did not narrow
  // the list.
  await userEvent.keyboard(`${INTO_LIST}{End}{ArrowUp}{Enter}`);
  await expect.poll(() => router.state.location.search).toMatchObject({ at: 'group:' });
  await expect.element(list.getByText('Anil')).toBeVisible();
  await userEvent.keyboard('{Home}{Enter}');
  await expect.poll(() => router.state.location.search).toMatchObject({ group: ['TENALI'] });
  // The other heading has to go as well, which proves that TENALI stands alone.
  await expect.element(list.getByText('* General')).not.toBeInTheDocument();
});
