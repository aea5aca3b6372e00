/*
 * Drives the date-wise list in a browser: it is empty at first, a typed due date brings up one
 * bill, and opening that bill gives a notice instead of a page.
 */
import { getPurchaseDueDates } from '@zarvo/native-contract/books/reports/outstanding/purchase-due-dates';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

test('what falls due after the year is found on its day', async () => {
  const bill = {
    ...{ invoice_id: '', date: '2027-03-20', invoice_date: '2027-03-20', due_date: '2027-04-19' },
    ...{ invoice_number: 'K-7', book_reference: 'K-7', account_name: 'Kisan', credit_days: 30, amount: 900 },
  };
  // The bill is answered only when the query ends on 2027-04-19, so its row proves that the typed
  // date reached the query. That day is 30 credit days after 20 March.
  await openApp('/reports/special-reports/purchase-due-dates?mode=date', {
    answers: [
      answered(getPurchaseDueDates, ({ query }) => ({
        data: { rows: query.end_date === bill.due_date ? [bill] : [] },
      })),
    ],
  });
  await expect.element(page.getByText('No purchase bills fall due on this date.')).toBeVisible();
  await userEvent.fill(page.getByLabelText('Due on', { exact: true }), '19-04-2027');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('gridcell', { name: 'K-7' })).toBeVisible();
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.element(page.getByText(/^This bill is in last year's books/).first()).toBeVisible();
});
