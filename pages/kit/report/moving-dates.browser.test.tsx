/*
 * Opens reports in the whole app with canned answers and checks how their dates follow the working
 * date. Dates that the report filled in itself move on with it, while typed ones and those of a
 * link stay. Days are mostly given as offsets from the working date at opening, so the tests hold
 * on whatever day they run.
 */
import { getEinvoiceExport } from '@zarvo/native-contract/books/e-invoice/einvoice-export';
import { getCashBook } from '@zarvo/native-contract/books/reports/money/cash-book';
import { getBillAgeing } from '@zarvo/native-contract/books/reports/outstanding/bill-ageing';
import { addDays } from '@zarvo/values/calendar-date';
import { formatDate } from '@zarvo/values/format';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { writeStoredText } from '~/runtime/stored-text';
import { setWorkingDate, workingDate } from '~/runtime/working-date';
import { answered } from '~/testing/answered';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(() => {
  // The working date outlives a test, so a moved one would otherwise carry over into the next.
  setWorkingDate(null);
  return closeApp();
});

const CASH_BOOK = '/reports/financial-reports/cash-book';
const E_INVOICES = '/reports/financial-reports/einvoice-excluded';

const EMPTY_BOOK = {
  ...{ account_id: 'cash', account_name: 'Cash', opening_balance: 0, opening_balance_is_credit: false },
  ...{ reconciliation_difference: 0, entries: [] },
};
const answers = [
  answered(getCashBook, { data: EMPTY_BOOK }),
  answered(getEinvoiceExport, { data: { rows: [] } }),
];

/**
 * `today` is read once at opening and stays the base of `shows` and `goTo`, also after the working
 * date has moved: goTo(-2) is two days before the opening, not before the last move.
 */
async function openReport(address: string) {
  const { screen, router } = await openApp(address, { answers });
  const today = workingDate();
  const shown = (label: string) => expect.element(screen.getByLabelText(label, { exact: true }));
  const shows = (label: string, days: number) => shown(label).toHaveValue(formatDate(addDays(today, days)));
  return { screen, router, shows, goTo: (days: number) => setWorkingDate(addDays(today, days)) };
}

test('a tab that is opened again the morning after shows the new day', async () => {
  const yesterday = addDays(workingDate(), -1);
  // Written before the app opens, so that it can tell yesterday's filled-in end from a chosen one.
  // The address alone would look like a link, whose dates stay.
  writeStoredText('zarvo.filled-days', JSON.stringify([['t1', { path: CASH_BOOK, day: yesterday }]]));
  const { shows } = await openReport(`${CASH_BOOK}?start_date=${yesterday}&end_date=${yesterday}`);
  await shows('To', 0);
  await shows('From', -1);
});

test('a last day that nobody chose moves on with the working date, and a typed one or that of a link stays', async () => {
  const { screen, router, shows, goTo } = await openReport(CASH_BOOK);
  await shows('To', 0);
  goTo(-1);
  await shows('To', -1);
  goTo(-2);
  await shows('To', -2);
  // The working date is two days back here, so the day before it is -3 from the opening. Once
  // goTo(0) has restored the date, the address must still hold that typed day.
  await userEvent.fill(screen.getByLabelText('To', { exact: true }), formatDate(addDays(workingDate(), -1)));
  await shows('To', -3);
  goTo(0);
  await expect
    .poll(() => router.state.location.search)
    .toMatchObject({ end_date: addDays(workingDate(), -3) });

  // The link names the very day that is the working date, so only its being in the address keeps
  // To from moving.
  const day = addDays(workingDate(), 0);
  await router.navigate({ href: `${CASH_BOOK}?start_date=${day}&end_date=${day}` });
  await shows('From', 0);
  goTo(-1);
  await shows('To', 0);
});

test('a typed day of another year is refused, and gone once the report begins anew', async () => {
  const { screen, router, shows } = await openReport(CASH_BOOK);
  await shows('To', 0);
  const refusal = screen.getByText(/^These books are of/);
  await userEvent.fill(screen.getByLabelText('To', { exact: true }), '12-03-2001');
  await expect.element(refusal).toBeVisible();
  await router.navigate({ href: CASH_BOOK });
  await shows('To', 0);
  await expect.element(refusal).not.toBeInTheDocument();
});

test('a list of the one day goes on to the next one', async () => {
  const { shows, goTo } = await openReport(E_INVOICES);
  await shows('From', 0);
  // Both ends move here, whereas the cash book above keeps its From.
  goTo(-1);
  await shows('From', -1);
  await shows('To', -1);
});

test('a report without dates in its address is asked for once, for those that the address then gets', async () => {
  // Collects the dates of each request in order. One sent before the address had its dates, or
  // sent twice, would leave an extra entry and fail the exact comparison at the end.
  const asked: unknown[] = [];
  const { screen, router } = await openApp('/reports/special-reports/bill-ageing', {
    answers: [
      answered(getBillAgeing, ({ query }) => {
        asked.push(query.as_on_date);
        return { data: [], groups: [], left_out: '' };
      }),
      answered(getEinvoiceExport, ({ query: { start_date, end_date } }) => {
        asked.push([start_date, end_date]);
        return { data: { rows: [] } };
      }),
    ],
  });
  const today = workingDate();
  await expect.element(screen.getByText('No unsettled bills for these choices.')).toBeVisible();
  await expect.poll(() => router.state.location.search).toMatchObject({ as_on: today });
  await router.navigate({ to: E_INVOICES });
  await expect.element(screen.getByText('No B2B sales in this period.')).toBeVisible();
  await expect.poll(() => router.state.location.search).toMatchObject({ start_date: today, end_date: today });
  expect(asked).toEqual([today, [today, today]]);
});
