/*
 * Drives the final accounts screens in a running app, with the calls to the books answered by
 * fixed data. The tests follow a closing stock from its field to the address, into the linked
 * reports, onto paper, into the next year and across the statements of a day. Others cover the tax
 * basis and the notes about an opening stock that isn't booked rightly. Address, focus and calls
 * change some time after a key press, so most of them are polled. A test that opens the app twice
 * closes it in between.
 */
import { listAccountGroups } from '@zarvo/native-contract/books/account-groups/account-groups';
import { getAccount } from '@zarvo/native-contract/books/accounts/accounts';
import {
  previewTakenStock,
  readTakenStock,
  takeStock,
} from '@zarvo/native-contract/books/next-year/taken-stock';
import { listPlaces } from '@zarvo/native-contract/books/places/places';
import {
  type FinalAccountsEntry,
  getBalanceSheet,
  getStockBasis,
  getTradingAccount,
} from '@zarvo/native-contract/books/reports/financial/final-accounts';
import { getTrialBalance } from '@zarvo/native-contract/books/reports/financial/trial-balance';
import { getClosingStockValuation } from '@zarvo/native-contract/books/reports/stock/closing-stock-valuation';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { sampleAccount } from '~/masters/testing/sample-account';
import { answered } from '~/testing/answered';
import { closeApp, openApp } from '~/testing/open-app';
import { stockNotes } from '../stock-notes';

const INCLUSIVE = answered(getStockBasis, { data: 'inclusive' });

/**
 * Just a line of the kind account gets an id, made from its name; the sums and the closing stock
 * belong to no single account.
 */
const line = (
  kind: FinalAccountsEntry['kind'],
  account_name: string,
  debit: number,
  credit = 0,
): FinalAccountsEntry => ({
  kind,
  account_id: kind === 'account' ? account_name.toLowerCase() : '',
  account_name,
  category: '',
  debit,
  credit,
});

test('a typed closing stock is reckoned with, and each line opens what it is made of', async () => {
  const { router } = await openApp('/reports/financial-reports/balance-sheet', {
    answers: [
      INCLUSIVE,
      answered(getBalanceSheet, {
        data: {
          entries: [
            line('account', 'Capital', 0, 900),
            line('other_debtors', 'Sundry Debitors [Others]', 400),
            line('closing_stock', 'Closing Stock', 500),
          ],
          closing_stock: 500,
        },
      }),
      answered(getTrialBalance, { data: { entries: [] } }),
      answered(getClosingStockValuation, { data: [] }),
    ],
  });
  const grid = page.getByRole('grid', { name: 'Balance Sheet' });
  await expect.element(grid.getByText('Capital')).toBeVisible();
  const search = () => router.state.location.search;
  // The address named no day, so the one that the app filled in is remembered for comparison with
  // the linked reports.
  const day = (search() as { as_on_date: string }).as_on_date;

  // The Indian grouping is understood and the amount is rounded to two places: 1,25,000.456
  // becomes 125000.46.
  await userEvent.fill(page.getByLabelText('Closing stock'), '1,25,000.456');
  await userEvent.keyboard('{Enter}');
  // Enter moves the focus to the grid. The field passes its amount on when it is left, so this is
  // also what puts it in the address.
  await expect.element(grid).toHaveFocus();
  await expect.poll(search).toMatchObject({ closing_stock: 125000.46 });
  await expect.element(page.getByText(/^Closing stock as typed/)).toBeVisible();

  // Capital stands first as a liability, so one step down reaches Sundry Debitors [Others], which
  // opens the trial balance at the farmers' group.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.poll(() => router.state.location.pathname).toMatch(/trial-balance$/);
  expect(search()).toMatchObject({ end_date: day, at: 'group:farmers-debtors' });
  router.history.back();
  await expect.element(grid).toHaveFocus();
  // Going back returns to the line that was opened. One more step down therefore reaches Closing
  // Stock and not the debtors again.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.poll(() => router.state.location.pathname).toMatch(/closing-stock-valuation$/);
  expect(search()).toMatchObject({ as_on_date: day });
});

test('what is printed at once has the choice that was typed, its figures, and what they lack', async () => {
  // Holds the resolver of the pending answer, so that the test decides when the second balance
  // sheet arrives.
  let give: (capital: number) => void = () => undefined;
  await openApp('/reports/financial-reports/balance-sheet', {
    answers: [
      INCLUSIVE,
      answered(getBalanceSheet, async ({ query }) => {
        // The first request has no closing stock and is answered at once with 900. The one with
        // the typed amount waits for give, which leaves time to look at the screen in between.
        const capital =
          query.closing_stock === undefined
            ? 900
            : await new Promise<number>(resolve => {
                give = resolve;
              });
        const entries = [line('account', 'Capital', 0, capital)];
        // Nothing is booked against goods worth 400, which should produce the first note on the
        // paper. The booked closing stock of 700 next to the typed 700 should produce the second.
        const unbooked_opening_stock = { account_id: '', booked: 0, value: 400, opening_balance: 400 };
        return { data: { entries, closing_stock: 700, booked_closing_stock: 700, unbooked_opening_stock } };
      }),
    ],
  });
  const printDocument = vi.fn(async (_document: { html: string }) => undefined);
  // The other members of window.zarvo are kept; just the printing is replaced, so that the HTML
  // can be inspected.
  Object.assign(window, { zarvo: { ...Reflect.get(window, 'zarvo'), printDocument } });
  const { href } = location;
  // Only reports go to the host's printer.
  history.replaceState(null, '', '/reports');
  // The address is put back even if the test fails, so that later tests don't start from the
  // changed one.
  onTestFinished(() => history.replaceState(null, '', href));
  await expect.element(page.getByRole('row', { name: 'Capital' })).toBeVisible();

  await userEvent.fill(page.getByLabelText('Closing stock'), '700');
  // F10 is pressed while the field still has the focus, so the amount hasn't been passed on by
  // leaving it. The print must pick it up all the same.
  await userEvent.keyboard('{F10}');
  await expect.element(page.getByText('Preparing the print…')).toBeVisible();
  // With the new answer still pending, printing now would put the old capital of 900 on paper.
  expect(printDocument).not.toHaveBeenCalled();
  give(1600);
  await expect.poll(() => printDocument.mock.calls[0]?.[0].html).toContain('1,600.00');
  for (const note of [
    'enter 400.00 Dr as opening balance of Opening Stock',
    'Closing stock stands in the accounts and in the valuation: the profit is 700.00 too high. Delete its entry: the stock is counted without it.',
  ]) {
    expect(printDocument.mock.calls[0]?.[0].html).toContain(note);
  }
});

test('a statement begins on the tax basis of the books, unless its address names one', async () => {
  // The books say exclusive in both openings, so a difference in the Tax field can come from the
  // address alone.
  const open = async (address: string) => {
    const { router } = await openApp(`/reports/financial-reports/trading-account${address}`, {
      answers: [
        answered(getStockBasis, { data: 'exclusive' }),
        answered(getTradingAccount, { data: { entries: [], closing_stock: 0 } }),
      ],
    });
    await expect.poll(() => router.state.location.search).toHaveProperty('as_on_date');
    return page.getByLabelText('Tax');
  };
  await expect.element(await open('')).toHaveValue('exclusive');
  await closeApp();
  // With a day in the address the basis of the books isn't applied, and the default inclusive
  // stays.
  await expect.element(await open('?as_on_date=2025-06-01')).toHaveValue('inclusive');
});

// The first case has nothing booked, so the whole 23,600 is missing as a debit. In the second,
// 5,000 is booked for goods worth 4,000, which makes the cost 1,000 too high and the profit 1,000
// too low; the opening balance of -1,000 is told as 1,000.00 Cr.
test.each([
  [
    { booked: 0, value: 23_600, opening_balance: 23_600 },
    "Opening stock isn't counted: enter 23,600.00 Dr as opening balance of Opening Stock (2 A)",
    23_600,
    'debit',
  ],
  [
    { booked: 5_000, value: 4_000, opening_balance: -1_000 },
    'Opening Stock has 5,000.00 Dr and its goods are worth 4,000.00: the profit is 1,000.00 too low. Enter 1,000.00 Cr as opening balance of Opening Stock (2 A)',
    1_000,
    'credit',
  ],
])(
  'a profit with %j in its opening stock says what is wrong, and brings the amount to the account',
  async (opening, told, amount, side) => {
    const account_id = 'openingstock000';
    const unbooked_opening_stock = { account_id, ...opening };
    const { router } = await openApp('/reports/financial-reports/trading-account', {
      answers: [
        INCLUSIVE,
        answered(getTradingAccount, {
          data: { entries: [], closing_stock: 0, unbooked_opening_stock },
        }),
        answered(getAccount, sampleAccount({ id: account_id })),
        answered(listPlaces, { data: [] }),
        answered(listAccountGroups, { data: [] }),
      ],
    });
    await expect.element(page.getByRole('alert')).toHaveTextContent(told);
    await userEvent.click(page.getByRole('link', { name: 'Opening Stock' }));
    await expect.poll(() => router.state.location.pathname).toBe(`/accounts/${account_id}/edit`);
    // The sign of the opening balance is split off: the field has the bare amount, and the side is
    // chosen separately. So -1,000 arrives as 1,000 and credit.
    await expect.element(page.getByLabelText('Opening balance', { exact: true })).toHaveValue(amount);
    await expect.element(page.getByLabelText('Balance side')).toHaveValue(side);
  },
);

test("in a later year the opening stock is mended in last year's books, and a signed figure stays off the paper", () => {
  // A null opening balance means that no entry is proposed for this year, so the advice points to
  // last year's books instead.
  const unbooked = { account_id: 'a', booked: 4_000, value: 5_000, opening_balance: null };
  expect(stockNotes({ unbooked_opening_stock: unbooked })).toEqual([]);
  // With 0 booked against goods worth 5,000, that cost is missing from the account and the profit
  // is 5,000 too high.
  expect(stockNotes({ unbooked_opening_stock: { ...unbooked, booked: 0 } })).toEqual([
    "Opening Stock has 0.00 Dr and its goods are worth 5,000.00: the profit is 5,000.00 too high. Enter the stock or its price in last year's books: both openings come over from there",
  ]);
});

const STATEMENTS = '/reports/financial-reports';
const LAST_DAY = 'as_on_date=2027-03-31';
/**
 * The taken amount is a function, so each reading of the taken stock gets the value of that
 * moment. Without a closing stock in the query, a statement answers with 36,500 as its valuation.
 */
const statements = (amount: () => number | null) => [
  INCLUSIVE,
  answered(readTakenStock, () => ({ data: { day: '2027-03-31', next_year: '2027-28', amount: amount() } })),
  ...[getTradingAccount, getBalanceSheet].map(statement =>
    answered(statement, ({ query }) => ({
      data: { entries: [], closing_stock: query.closing_stock ?? 36_500 },
    })),
  ),
];

test('a counted closing stock goes to the new year once the user says so, and stands in each statement then', async () => {
  // The answer to takeStock writes this variable, and a later reading of the taken stock returns
  // it, much as the books would.
  let taken: number | null = null;
  const { sent } = await openApp(`${STATEMENTS}/trading-account?${LAST_DAY}`, {
    answers: [
      ...statements(() => taken),
      answered(previewTakenStock, {
        data: [
          { name: 'Opening Stock', amount: 30_000 },
          { name: 'Profit & Loss A/c', amount: -7_800 },
        ],
      }),
      answered(takeStock, ({ body }) => {
        taken = body.closing_stock ?? null;
      }),
    ],
  });
  const take = page.getByRole('button', { name: 'Take closing stock to 2027-28' });
  // Nothing is typed and nothing has been taken yet, so the two are equal and there is nothing to
  // take over.
  await expect.element(take).toBeDisabled();
  await userEvent.fill(page.getByLabelText('Closing stock'), '30000');
  await userEvent.keyboard('{Enter}');
  await userEvent.click(take);
  const question = page.getByRole('alertdialog');
  // The sign of each previewed amount decides its side: 30,000 is told as Dr and -7,800 as
  // 7,800.00 Cr.
  await expect
    .element(question)
    .toHaveTextContent('"Opening Stock" with 30,000.00 Dr and "Profit & Loss A/c" with 7,800.00 Cr');
  // The question is still open, and the books must not have been changed by the preview.
  expect(sent(takeStock)).toEqual([]);
  await userEvent.click(question.getByRole('button', { name: 'Take over' }));
  await expect.poll(() => sent(takeStock)).toHaveLength(1);
  expect(taken).toBe(30_000);
  // The button that was clicked has done its work, so the keyboard user is put back in the field.
  await expect.element(page.getByLabelText('Closing stock')).toHaveFocus();

  await closeApp();
  const { router } = await openApp(`${STATEMENTS}/balance-sheet?as_on_date=2026-12-31`, {
    answers: statements(() => 29_500),
  });
  // The taken 29,500 belongs to 2027-03-31, so a statement as on 2026-12-31 must not show it.
  await expect.element(page.getByLabelText('Closing stock')).toHaveValue('');
  await userEvent.fill(page.getByLabelText('As on'), '31-03-2027');
  await userEvent.keyboard('{Enter}');
  // On reaching the day of the taken stock, its amount enters the address. It comes before
  // anything that the tab has kept for that day.
  await expect.poll(() => router.state.location.search).toMatchObject({ closing_stock: 29_500 });
});

test('a typed closing stock stands in the next statement of its day, too', async () => {
  const { router } = await openApp(`${STATEMENTS}/trading-account`, { answers: statements(() => null) });
  const search = () => router.state.location.search;
  await expect.poll(search).toHaveProperty('as_on_date');
  await userEvent.fill(page.getByLabelText('Closing stock'), '30000');
  await userEvent.keyboard('{Enter}');
  await expect.poll(search).toMatchObject({ closing_stock: 30_000 });
  // The new address has no closing stock, so the 30,000 can come just from what the tab has kept
  // for this ledger and day.
  await router.navigate({ to: `${STATEMENTS}/balance-sheet` });
  await expect.poll(search).toMatchObject({ closing_stock: 30_000 });
  // Emptying the field must also remove the kept amount, or it would return in the next statement.
  await userEvent.clear(page.getByLabelText('Closing stock'));
  await userEvent.keyboard('{Enter}');
  await expect.poll(search).not.toHaveProperty('closing_stock');
  await router.navigate({ to: `${STATEMENTS}/trading-account` });
  // The day and the closing stock are written to the address together. Without waiting for the
  // day, the check below would pass before anything was filled in.
  await expect.poll(search).toHaveProperty('as_on_date');
  expect(search()).not.toHaveProperty('closing_stock');
});
