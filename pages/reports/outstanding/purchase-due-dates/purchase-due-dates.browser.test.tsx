import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(closeApp);

test('what falls due after the year is found on its day', async () => {
  const bill = {
    ...{ invoice_id: '', date: '2027-03-20', invoice_date: '2027-03-20', due_date: '2027-04-19' },
    ...{ invoice_number: 'K-7', book_reference: 'K-7', account_name: 'Kisan', credit_days: 30, amount: 900 },
  };
  await openApp('/reports/special-reports/purchase-due-dates?mode=date', {
    answer: ({ path, query }) => {
      if (path.endsWith('/accounts')) return { body: [] };
      if (!path.endsWith('/extended')) return undefined;
      return { body: { data: { rows: query.includes('end_date=2027-04-19') ? [bill] : [] } } };
    },
  });
  await expect.element(page.getByText('No purchase bills fall due on this date.')).toBeVisible();
  await userEvent.fill(page.getByLabelText('Due on', { exact: true }), '19-04-2027');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('gridcell', { name: 'K-7' })).toBeVisible();
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.element(page.getByText(/^This bill is in last year's books/).first()).toBeVisible();
});
