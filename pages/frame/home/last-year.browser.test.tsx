/*
 * Drives Home and two entry screens in a browser against prepared answers, and checks what they
 * say about last year's books and about a year that has ended. The first test keeps its answer in
 * a variable which the answered changes replace, so that the next read brings the new state. The
 * other tests work with fixed answers.
 */
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { listIssuedCheques } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import {
  followLastYear,
  forgetLastYearNotices,
  type LastYearState,
  readLastYear,
} from '@zarvo/native-contract/books/next-year/last-year';
import { readOnboarding } from '@zarvo/native-contract/books/onboarding/onboarding';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { queryClient } from '~/runtime/books/query-cache';
import { answered, recorded } from '~/testing/answered';
import { openApp } from '~/testing/open-app';
import { FINISHED_STEPS, NOTHING_FROM_LAST_YEAR } from '~/testing/usual-answers';

const DRAFT: LastYearState['unfinished'][number] = {
  ...{ id: 'abcdefghijklmno', family: 'bill', kind: 'SIN', document_id: '', number: '', party: 'Ravi' },
  ...{
    lines: 1,
    amount: 1200,
    opener: { path: '/', search: {} },
    revision: 1,
    updated: '2026-03-20 17:05:00',
  },
};

// The query cache outlives a test, so answers of one would otherwise show up in the next.
beforeEach(() => queryClient.clear());

test('the new year’s Home asks once about openings that last year has left behind', async () => {
  let state: LastYearState = {
    ...NOTHING_FROM_LAST_YEAR,
    previous_year: '2025-26',
    differences: [{ name: 'Cash', opening: '₹100.00 Dr', closing: '₹250.00 Dr' }],
  };
  const { sent } = await openApp('/', {
    answers: [
      answered(readLastYear, () => ({ data: state })),
      answered(followLastYear, () => {
        // Following last year trades the differences for a notice: on the next read the table has
        // to go and the list has to appear.
        state = { ...NOTHING_FROM_LAST_YEAR, notices: ['Cheque 2 was cleared in both years.'] };
        return { data: { notices: state.notices } };
      }),
      answered(forgetLastYearNotices, () => {
        state = NOTHING_FROM_LAST_YEAR;
      }),
    ],
  });
  await expect.element(page.getByRole('row', { name: 'Cash ₹100.00 Dr ₹250.00 Dr' })).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'Take over what 2025-26 closes with' }));
  await expect.element(page.getByText('Cheque 2 was cleared in both years.')).toBeVisible();
  // Needs no waiting: the notice seen above came with the same answer that no longer holds any
  // differences.
  expect(page.getByRole('row', { name: /Cash/ }).elements()).toEqual([]);
  // Comparing the whole list also proves that the question was answered by a single request.
  expect(sent(followLastYear).map(({ body }) => body)).toEqual([{ answer: 'yes' }]);

  await userEvent.click(page.getByRole('button', { name: 'I have read this' }));
  await expect.element(page.getByText('Cheque 2 was cleared in both years.')).not.toBeInTheDocument();
  // The button that was pressed has gone with its section, so the focus must have moved on to the
  // start of the page's content.
  await expect.element(page.getByRole('link', { name: /New Bill/ })).toHaveFocus();
});

// Home hands the notices to one of two panels, depending on whether the first steps are active.
// Both have to show them.
test.each([
  ['its favourites', FINISHED_STEPS],
  ['first steps that nobody has finished', { ...FINISHED_STEPS, active: true }],
])('Home names what was begun last year and never saved, under %s', async (_, steps) => {
  const unfinished = { ...NOTHING_FROM_LAST_YEAR, previous_year: '2025-26', unfinished: [DRAFT] };
  await openApp('/', {
    answers: [answered(readLastYear, { data: unfinished }), answered(readOnboarding, { data: steps })],
  });
  await expect.element(page.getByText('2025-26 has 1 unfinished entry.')).toBeVisible();
  // Title, party, amount and time are joined by commas: 1200 reads ₹1,200.00, and 2026-03-20
  // 17:05:00 reads 20-03-2026 17:05.
  await expect.element(page.getByText(/^New sale.*, Ravi, ₹1,200.00, 20-03-2026 17:05$/)).toBeVisible();
});

/**
 * The end date lies in the past, which brings out the warning, and 2025-03-31 is expected there as
 * 31-03-2025.
 */
const ENDED = recorded('company_info', [
  { key: 'name', value: 'Sri Lakshmi Traders' },
  { key: 'fy_start_date', value: '2024-04-01' },
  { key: 'fy_end_date', value: '2025-03-31' },
]);

test.each([
  ['/transactions/invoice-inward/photos', '{Tab}'],
  ['/transactions/accounting/issued-cheques', '{F9}'],
])('what is entered at %s into a year that has ended says so', async (address, keys) => {
  const lists = [answered(listIssuedCheques, { data: [] }), answered(listAccounts, [])];
  await openApp(address, { answers: [ENDED, ...lists] });
  // Waits for the screen, as keys pressed before it is there would not reach it.
  await expect.element(page.getByRole('heading', { level: 1 })).toBeVisible();
  await userEvent.keyboard(keys);
  await expect.element(page.getByText('This year ended on 31-03-2025.')).toBeVisible();
});

test('a year that has ended says so', async () => {
  await openApp('/', { answers: [ENDED] });
  await expect.element(page.getByText('This year ended on 31-03-2025.')).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'Company and year', exact: true }));
  await expect.element(page.getByRole('dialog', { name: 'Company and year' })).toBeVisible();
});
