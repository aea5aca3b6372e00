import type { FinalAccountsEntry } from '@zarvo/native-contract/books/reports/financial/final-accounts';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openApp } from '~/testing/open-app';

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
    answer: ({ path }) =>
      path.endsWith('/balance-sheet')
        ? {
            body: {
              data: {
                entries: [
                  line('account', 'Capital', 0, 900),
                  line('other_debtors', 'Sundry Debitors [Others]', 400),
                  line('closing_stock', 'Closing Stock', 500),
                ],
                closing_stock: 500,
              },
            },
          }
        : undefined,
  });
  const grid = page.getByRole('grid', { name: 'Balance Sheet' });
  await expect.element(grid.getByText('Capital')).toBeVisible();
  const search = () => router.state.location.search;
  const day = (search() as { as_on_date: string }).as_on_date;

  await userEvent.fill(page.getByLabelText('Closing stock'), '1,25,000.456');
  await userEvent.keyboard('{Enter}');
  await expect.element(grid).toHaveFocus();
  await expect.poll(search).toMatchObject({ closing_stock: 125000.46 });
  await expect.element(page.getByText(/^Closing stock as typed/)).toBeVisible();

  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.poll(() => router.state.location.pathname).toMatch(/trial-balance$/);
  expect(search()).toMatchObject({ end_date: day, at: 'group:farmers-debtors' });
  router.history.back();
  await expect.element(grid).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.poll(() => router.state.location.pathname).toMatch(/closing-stock-valuation$/);
  expect(search()).toMatchObject({ as_on_date: day });
});
