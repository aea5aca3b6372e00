/*
 * Drives the rate difference page in a real browser by keyboard, with the books' calls answered by
 * the functions given here. One mutable `row` stands for the books: saving writes the agreed price
 * into it, and later answers for the statement and the bill read it back. The tests follow a price
 * from typing to a prepared credit note, and check a save that is still running, a change of party
 * and the limits of the period.
 */
import { sampleSavedInvoice, sampleSavedLine } from '@zarvo/bill-model/sample-bill';
import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import {
  getRateDifference,
  getRateDifferenceBill,
  type RateDifferenceRow,
  saveAgreedPrices,
} from '@zarvo/native-contract/books/reports/goods/rate-difference';
import { Refusal } from '@zarvo/service/refusal';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { answered } from '~/testing/answered';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(closeApp);

/**
 * `p1` and `l1` are the ids that the sample row carries. The end of the period returns below as
 * the date of the credit note.
 */
const ADDRESS =
  '/reports/special-reports/rate-difference?party=p1&at=l1&start_date=2026-04-01&end_date=2026-06-30';

/** A sale of 2 units at 118 with its GST, whose agreed price the books keep. */
async function openStatement({ saved = Promise.resolve(), year = '' } = {}) {
  // An agreed rate of 0 means that none is kept. A filled `year` makes the bill come from
  // `getRateDifferenceBill` instead of `getInvoice`.
  const row: RateDifferenceRow = {
    ...{ line_id: 'l1', invoice_id: 'i1', invoice_number: 'P-1', invoice_date: '2026-05-02' },
    ...{ date: '2026-05-02', kind: 'SIN', account_id: 'p1', product_id: 'u', product_name: 'Urea 45kg' },
    ...{
      company: '',
      batch: '',
      quantity: 2,
      billed_rate: 118,
      agreed_rate: 0,
      credited_note_id: '',
      year,
    },
  };
  const line = sampleSavedLine({ id: 'l1', quantity: 2, tax_rate: 18, allocated_unit_cost: 118 });
  const bill = sampleSavedInvoice({ id: 'i1', invoice_type: 'SIN', invoice_number: 'P-1', is_igst: false });
  const party_details = { ...bill.party_details, account_id: 'p1' };
  // The first save is refused and later ones go through, so a test that saves presses F3 twice.
  let isRefused = true;
  const app = await openApp(ADDRESS, {
    answers: [
      answered(getRateDifference, () => ({
        data: {
          rows: [row],
          account_balances: [{ account_id: 'p1', closing: -250, zero_direction: 'debit' as const }],
          notice: '',
        },
      })),
      answered(year ? getRateDifferenceBill : getInvoice, () => {
        // Reads the rate when the bill is asked for, so a price saved before then is on the bill.
        const items = [{ ...line, agreed_unit_price: row.agreed_rate }];
        return { ...bill, party_details, items };
      }),
      answered(saveAgreedPrices, async ({ body: { changes } }) => {
        if (isRefused) {
          isRefused = false;
          return new Refusal(409, 'The price was changed meanwhile. Refresh the report.');
        }
        // The row changes only after this wait, so a test can type while the save is still under
        // way.
        await saved;
        row.agreed_rate = changes[0]?.agreed_price ?? 0;
        return undefined;
      }),
    ],
  });
  // A closing balance of -250 is shown as 250.00 Cr. Waiting for it and for the focus matters,
  // because the tests go on to press keys that the grid must receive.
  await expect.element(app.screen.getByText('Running Balance 250.00 Cr')).toBeVisible();
  await expect.element(app.screen.getByRole('grid')).toHaveFocus();
  return app;
}

test.each(['', '2025-26'])(
  'an agreed price is typed, saved and becomes a prepared credit note %s',
  async year => {
    const { screen, router } = await openStatement({ year });
    const status = (text: string) => expect.element(screen.getByText(text)).toBeVisible();
    // `1-2` is no price, so the field stays open with its text. The next step selects that text
    // and types over it.
    await userEvent.keyboard('{F4}1-2{Enter}');
    await status('Enter the actual price, or 0 to clear it.');
    await userEvent.keyboard('{Control>}a{/Control}100{Enter}');
    await status('1 price not saved');
    await expect.element(screen.getByRole('grid')).toHaveFocus();
    await userEvent.keyboard('{F9}');
    await status('Save the actual prices (F3) before preparing a credit note.');

    // What was typed stays after a refusal.
    await userEvent.keyboard('{F3}');
    await status('The price was changed meanwhile. Refresh the report.');
    await userEvent.keyboard('{F3}');
    await status('1 actual price saved.');
    await userEvent.keyboard('{F9}');
    await status('Mark (F2) the sales lines for the credit note first.');
    await userEvent.keyboard('{F2}{F9}');
    await expect.poll(() => router.state.location.pathname).toMatch('/transactions/notes/new');
    expect(router.state.location.search).toMatchObject({ type: 'CNI' });
    // The price falls from 118 to 100, which is 18 a unit and 36 for two, tax included. At 18% the
    // tax in 36 is two halves of 2.75, and 36 - 5.50 leaves 30.50 as the taxable amount.
    expect(router.state.location.state.noteDraft).toMatchObject({
      ...{ invoice_type: 'CNI', credit_account: 'p1', invoice_date: '2026-06-30' },
      items: [{ rate_difference_source: 'l1', taxable_amount: 30.5, cgst_amount: 2.75, net_amount: 36 }],
    });
  },
);

test('a price typed while another is saved waits for the next save', async () => {
  // Hands the promise's `resolve` out to the test, which then decides when the save ends.
  let finish = () => {};
  const saved = new Promise<void>(resolve => {
    finish = resolve;
  });
  const { screen } = await openStatement({ saved });
  // This first F3 only uses up the refusal; the next one starts the save that waits.
  await userEvent.keyboard('{F4}100{Enter}{F3}');
  await expect.element(screen.getByText(/Refresh the report/)).toBeVisible();
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByRole('button', { name: 'Saving…' })).toBeVisible();
  // Types 90 while 100 is on its way. The success then counts for 100 alone, and 90 must still be
  // reported as not saved.
  await userEvent.keyboard('{F4}{Control>}a{/Control}90{Enter}');
  finish();
  await expect.element(screen.getByText('1 actual price saved.')).toBeVisible();
  await expect.element(screen.getByText('1 price not saved')).toBeVisible();
});

test('the price of a line is typed only beside the lines of its party', async () => {
  const { screen, router } = await openStatement();
  await userEvent.keyboard('{F4}');
  const form = screen.getByRole('form', { name: 'Actual price' });
  await expect.element(form).toBeVisible();
  // Changes only the party and keeps the rest of the search. The open form belongs to a line of
  // `p1`, so it has to go.
  await router.navigate({ to: '.', search: current => ({ ...current, party: 'p2' }) });
  await expect.element(form).not.toBeInTheDocument();
});

test('the statement reaches back into last year, but no further', async () => {
  const { screen, router } = await openStatement();
  const from = screen.getByRole('combobox', { name: 'From' });
  // Dates are typed day first, so this is 1 February 2026, two months before the period's start.
  // The same day a year earlier brings the message instead.
  await userEvent.fill(from, '01-02-2026');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => router.state.location.search).toMatchObject({ start_date: '2026-02-01' });
  await userEvent.fill(from, '01-02-2025');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText(/These books are of/)).toBeVisible();
});
