/*
 * Runs the app in a browser with prepared answers in place of the server and drives the ledger
 * screens mostly by keyboard. The tests follow the search in the address as well as the page,
 * since the screens keep their choices there. They cover filling in the period, choosing an
 * account or category, refreshing after a change elsewhere, and going to a bill and back.
 */
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { listCategories } from '@zarvo/native-contract/books/items/items';
import { getAccountLedger } from '@zarvo/native-contract/books/reports/ledgers/account-ledger';
import { getCategoryLedger } from '@zarvo/native-contract/books/reports/ledgers/part-ledgers';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { sampleAccount } from '~/masters/testing/sample-account';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

const RAVI = sampleAccount({ id: 'account00000001', display_name: 'Ravi' });
const SITA = sampleAccount({ id: 'account00000002', display_name: 'Sita' });
const BILL = 'invoice00000001';

/**
 * Builds one posting whose credit flags follow the signs: an amount of 250 is a debit, -250 a
 * credit, and 0 counts as debit. Only the type `SIN` carries a bill id, and an entry without
 * narration takes its type as id, as the opening and closing rows do.
 */
const entry = (voucher_type: string, narration: string, amount: number, total: number) => ({
  ...{ id: narration || voucher_type, date: '2026-05-02', voucher_type, book_reference: 'S-1', narration },
  ...{ voucher_reference: '', particulars: 'Sales', amount, is_credit: amount < 0, cash_book_id: '' },
  ...{ running_total: total, running_balance_is_credit: total < 0, account_balance_is_credit: total < 0 },
  invoice_id: voucher_type === 'SIN' ? BILL : '',
});

// Only the start is given, so the end has to be filled in, and it must not fall before the start.
test('a ledger from a day to come is that of the one day', async () => {
  const { path } = await openApp('/reports/financial-reports/ledger?start_date=2027-03-31');
  await expect.poll(path).toMatch(/start_date=2027-03-31&end_date=2027-03-31/);
});

test('a typed name and Enter show the balance; a posting opens its bill, and Back its line', async () => {
  // The answer below reads this variable at each call, so assigning a new list changes what the
  // next fetch returns.
  let sold = [entry('SIN', 'urea', 250, 250)];
  const answers = [
    answered(listAccounts, [RAVI, SITA]),
    answered(getAccountLedger, () => {
      // The closing row repeats the last running total: 250 at first, 350 once zinc is added, and
      // 0 for an empty list.
      const closing = sold.at(-1)?.running_total ?? 0;
      return { data: [entry('OB', '', 0, 0), ...sold, entry('CB', '', 0, closing)] };
    }),
  ];
  const { screen, router, path } = await openApp('/reports/financial-reports/ledger', { answers });
  await expect.element(screen.getByLabelText('A/c Name')).toHaveFocus();
  await userEvent.keyboard('sit{Enter}');
  await expect.element(screen.getByText('Closing 250.00 Dr')).toBeVisible();
  // The start date was not in the address at first; the screen has put its default period there.
  await expect
    .poll(() => router.state.location.search)
    .toMatchObject({ start_date: '2026-04-01', account: 'account00000002' });
  expect(document.title).toContain('Sita — Ledger');
  expect(await accessibilityFaults('main')).toEqual([]);

  // Another tab saves a bill meanwhile.
  sold = [...sold, entry('SIN', 'zinc', 100, 350)];
  // Stands for the message of another tab. The channel's name must match the one the app listens
  // on, or the closing would stay at 250.00.
  new BroadcastChannel('zarvo-data:http://127.0.0.1:4100').postMessage('changed');
  await expect.element(screen.getByText('Closing 350.00 Dr')).toBeVisible();

  // The first Enter moves from Find into the list, and the second opens the bill of the one
  // posting left.
  await userEvent.fill(screen.getByLabelText('Find'), 'zinc');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('1 of 2 postings match Find')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.poll(path).toBe(`/transactions/invoices/${BILL}`);
  router.history.back();
  // The grid must have the focus again after Back, so that Enter alone opens the bill once more.
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(path).toBe(`/transactions/invoices/${BILL}`);
});

test('a category is chosen with Enter, which goes on to the account', async () => {
  // The ids follow the places in the list, so Fertilizers is `category1`, the id expected in the
  // address at the end.
  const categories = ['Seeds', 'Fertilizers'].map((name, place) => ({ id: `category${place}`, name }));
  const { screen, path } = await openApp('/reports/financial-reports/category-wise-ledger', {
    answers: [
      answered(listAccounts, [RAVI, SITA]),
      answered(listCategories, categories),
      answered(getCategoryLedger, ({ query }) => ({
        data: {
          ...{ account_id: query.account, account_name: SITA.display_name, entries: [] },
          ...{ opening_balance: 0, opening_balance_is_credit: false, total_debit: 0, total_credit: 0 },
          ...{ closing_balance: 0, closing_balance_is_credit: false },
        },
      })),
    ],
  });
  await expect.element(screen.getByLabelText('Category', { exact: true })).toHaveFocus();
  // Waits for the options to arrive, as keys typed before that would find no category to choose.
  await expect.element(screen.getByRole('option', { name: 'Seeds' })).toBeInTheDocument();
  // Enter opens the list, `f` finds Fertilizers, and the next Enter takes it and moves on to the
  // account, where `sit` finds Sita.
  await userEvent.keyboard('{Enter}f{Enter}sit{Enter}');
  await expect.poll(path).toMatch(/category=category1&account=account00000002/);
});
