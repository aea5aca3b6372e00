import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { sampleAccount } from '~/masters/testing/sample-account';
import { accessibilityFaults } from '~/testing/accessibility';
import { type BooksAnswer, closeApp, openApp } from '~/testing/open-app';

const RAVI = sampleAccount({ id: 'account00000001', display_name: 'Ravi' });
const SITA = sampleAccount({ id: 'account00000002', display_name: 'Sita' });
const BILL = 'invoice00000001';

const entry = (voucher_type: string, narration: string, amount: number, total: number) => ({
  ...{ id: narration || voucher_type, date: '2026-05-02', voucher_type, book_reference: 'S-1', narration },
  ...{ voucher_reference: '', particulars: 'Sales', amount, is_credit: amount < 0, cash_book_id: '' },
  ...{ running_total: total, running_balance_is_credit: total < 0, account_balance_is_credit: total < 0 },
  invoice_id: voucher_type === 'SIN' ? BILL : '',
});

afterEach(closeApp);

test('a ledger from a day to come is that of the one day', async () => {
  const { path } = await openApp('/reports/financial-reports/ledger?start_date=2027-03-31');
  await expect.poll(path).toMatch(/start_date=2027-03-31&end_date=2027-03-31/);
});

test('a typed name and Enter show the balance; a posting opens its bill, and Back its line', async () => {
  let sold = [entry('SIN', 'urea', 250, 250)];
  const answer: BooksAnswer = ({ path }) => {
    if (path === '/api/zarvo/accounts') return { body: [RAVI, SITA] };
    if (path.endsWith(BILL)) return { status: 404, body: { message: 'It is not in this test.' } };
    if (path !== '/api/zarvo/reports/ledger') return undefined;
    const closing = sold.at(-1)?.running_total ?? 0;
    return { body: { data: [entry('OB', '', 0, 0), ...sold, entry('CB', '', 0, closing)] } };
  };
  const { screen, router, path } = await openApp('/reports/financial-reports/ledger', { answer });
  await expect.element(screen.getByLabelText('A/c Name')).toHaveFocus();
  await userEvent.keyboard('sit{Enter}');
  await expect.element(screen.getByText('Closing 250.00 Dr')).toBeVisible();
  await expect.poll(path).toMatch(/start_date=2026-04-01.*account=account00000002/);
  expect(document.title).toContain('Sita — Ledger');
  expect(await accessibilityFaults('main')).toEqual([]);

  // Another tab saves a bill meanwhile.
  sold = [...sold, entry('SIN', 'zinc', 100, 350)];
  new BroadcastChannel('zarvo-data:http://127.0.0.1:4100').postMessage('changed');
  await expect.element(screen.getByText('Closing 350.00 Dr')).toBeVisible();

  await userEvent.fill(screen.getByLabelText('Find'), 'zinc');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('1 of 2 postings match Find')).toBeVisible();
  await userEvent.keyboard('{End}{Enter}');
  await expect.poll(path).toBe(`/transactions/invoices/${BILL}`);
  router.history.back();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(path).toBe(`/transactions/invoices/${BILL}`);
});

test('a category is chosen with Enter, which goes on to the account', async () => {
  const categories = ['Seeds', 'Fertilizers'].map((name, place) => ({ id: `category${place}`, name }));
  const { screen, path } = await openApp('/reports/financial-reports/category-wise-ledger', {
    answer: asked => {
      if (asked.path === '/api/zarvo/accounts') return { body: [RAVI, SITA] };
      return asked.path === '/apis/categories' ? { body: categories } : undefined;
    },
  });
  await expect.element(screen.getByLabelText('Category', { exact: true })).toHaveFocus();
  await expect.element(screen.getByRole('option', { name: 'Seeds' })).toBeInTheDocument();
  await userEvent.keyboard('{Enter}f{Enter}sit{Enter}');
  await expect.poll(path).toMatch(/category=category1&account=account00000002/);
});
