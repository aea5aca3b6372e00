import type { StockTransactionRow } from '@zarvo/native-contract/books/reports/lines/stock-transactions';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(closeApp);

const sold = (item_name: string, date: string): StockTransactionRow => ({
  ...{ invoice_id: 'i1', date, reference: 'P-1', party_name: 'Ravi', item_id: item_name, item_name },
  ...{ quantity: 2, amount: 10 },
});

test('a marked group marks its lines, whatever groups stand in it, and none of the next', async () => {
  const rows = [sold('Urea', '2026-05-02'), sold('Zinc', '2026-05-02'), sold('Urea', '2026-05-03')];
  const { screen } = await openApp(
    '/reports/stock-reports/sale-ara?at=i1:0&start_date=2026-05-01&end_date=2026-05-31',
    {
      answer: ({ path }) => {
        if (path === '/api/zarvo/items' || path === '/apis/categories') return { body: [] };
        return path === '/api/zarvo/stock-reports/extended'
          ? { body: { data: { rows, notes: [] } } }
          : undefined;
      },
    },
  );
  await expect.element(screen.getByText('3 lines in 2 groups')).toBeVisible();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{F2}');
  await expect.element(screen.getByText('2 marked — F10 prints only these')).toBeVisible();
  await userEvent.keyboard('{ArrowUp}{F2}');
  await expect.element(screen.getByText('marked — ')).not.toBeInTheDocument();
});
