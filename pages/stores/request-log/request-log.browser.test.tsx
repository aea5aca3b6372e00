/*
 * Runs the whole request log screen in a browser against a faked list of 501 requests: paging, the
 * status counts, Find, opening a bill and coming back. The fake answers pages by id and ignores
 * the asked period, so the fixed date of its rows doesn't matter.
 */
import { listRequests, type RequestLogRow } from '@zarvo/native-contract/books/request-log/request-log';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { returnToRegister } from '~/runtime/navigation/register-return';
import { calendarDate } from '~/runtime/working-date';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

const BILL = 'abcdefghijklmno';
/**
 * One more than a full page of 500, so that the screen has to ask twice.
 */
const ROWS = 501;
/**
 * Two rows differ from the rest: 500 was refused, and 501 came by relay from a device called
 * Office. They give the two counts of 1 in the status.
 */
const rowOf = (id: number): RequestLogRow => ({
  id: String(id),
  received: '2026-05-01 10:00:00Z',
  route: 'POST /api/zarvo/outward-invoice',
  action: '',
  outcome: id === 500 ? 'refused' : 'done',
  user_name: 'Ravi',
  user_email: '',
  device_label: id === ROWS ? 'Office' : '',
  via: id === ROWS ? 'relay' : 'local',
  ip: '',
  status: 200,
  request_id: `request-${id}`,
  repeat_of: '',
  path: '',
  changes: [{ op: 'created', table: 'invoice_master', ids: [BILL], count: 1 }],
});

test('lists all of today, tells what went through the main device, and Enter opens the bill', async () => {
  const { router, sent } = await openApp('/settings/request-log', {
    answers: [
      answered(listRequests, ({ query: { before = ROWS + 1, per_page } }) => {
        // Ids run downwards from just below the cursor: without one, 501 to 2; with before at 2,
        // only 1.
        const ids = Array.from({ length: Math.min(per_page, before - 1) }, (_, index) => before - 1 - index);
        return { data: { items: ids.map(rowOf), total: ROWS } };
      }),
    ],
  });
  await expect.element(page.getByText('1 through the main device')).toBeVisible();
  await expect.element(page.getByText('1 refused or failed')).toBeVisible();
  const today = calendarDate();
  expect(router.state.location.search).toMatchObject({ start_date: today, end_date: today });
  expect(sent(listRequests).slice(0, 2)).toMatchObject([
    { query: { from: new Date(`${today}T00:00`).toISOString() } },
    { query: { before: 2 } },
  ]);

  // Only row 501 has this device label, so Find leaves one row.
  await userEvent.fill(page.getByLabelText('Find'), 'office');
  // The first Enter only moves from Find into the list; the second opens the selected row.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('grid')).toHaveFocus();
  await expect.element(page.getByText('1 of 501 requests')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => router.state.location.pathname).toBe(`/transactions/invoices/${BILL}`);
  // True only if the screen remembered the list under this bill's id when it left; the way back
  // then restores the Find text and the row.
  expect(returnToRegister(router, BILL)).toBe(true);
  await expect.poll(() => router.state.location.search).toMatchObject({ q: 'office', at: '501' });
});
