/*
 * Checks in a real browser that the address alone carries the state of the trial balance. It opens
 * the screen on stubbed answers, changes grouping, order, Find and marks by hand, then opens the
 * resulting address in a fresh screen and expects the same rows.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { createMemoryHistory, createRouter, RouterProvider } from '@tanstack/react-router';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '~/kit/theme/tokens.css';
import { AppRoute, rootRoute } from '~/runtime/routes/app-route';
import { AppReportsFinancialReportsTrialBalanceRoute as Route } from './route';
import { Screen } from './screen';

/**
 * A closing below zero is a credit: -900 gives a credit of 900. The movement equals the closing
 * and the opening is 0, so the figures agree with each other.
 */
const account = (id: string, name: string, type: string, closing: number) => ({
  account_id: id,
  account_name: name,
  account_type: type,
  period_debit: Math.max(0, closing),
  period_credit: Math.max(0, -closing),
  opening_balance: 0,
  opening_balance_is_credit: false,
  closing_balance: Math.abs(closing),
  closing_balance_is_credit: closing < 0,
});
/**
 * The accounts balance, 300 and 600 against 900, and each name contains "ca", so Find keeps all
 * three.
 */
const entries = [
  account('cap', 'Capital', 'Capital', -900),
  account('can', 'Canara', 'Bank', 300),
  account('cash', 'Cash', 'Bank', 600),
];
const particulars = { fy_start_date: '2025-04-01', fy_end_date: '2026-03-31', name: 'Sri Lakshmi' };

/**
 * The stub has to be in place before rendering, as the screen asks for its data at once.
 */
async function openAt(address: string) {
  vi.stubGlobal('fetch', async (input: RequestInfo | URL) => {
    // Requests other than the trial balance get the particulars, which hold the financial year.
    const body = String(input).includes('trial-balance')
      ? { data: { entries } }
      : { items: Object.entries(particulars).map(([key, value]) => ({ key, value })), fonts: [] };
    return new Response(JSON.stringify(body), { headers: { 'Content-Type': 'application/json' } });
  });
  // The route is declared without a component, so the screen is attached here.
  Route.update({ component: Screen });
  const router = createRouter({
    routeTree: rootRoute.addChildren([AppRoute.addChildren([Route])]),
    history: createMemoryHistory({ initialEntries: [address] }),
  });
  // Each opening gets its own query client and memory history, so nothing but the address passes
  // from the first to the second.
  const screen = await render(
    <QueryClientProvider client={new QueryClient()}>
      <main id="main-content" tabIndex={-1}>
        <RouterProvider router={router} />
      </main>
    </QueryClientProvider>,
  );
  return {
    router,
    screen,
    // A function, so that polling reads the rows afresh each time.
    rows: () =>
      screen
        .getByRole('row')
        .elements()
        .map(row => row.textContent),
  };
}

test('every choice stands in the address, which opens the same view elsewhere', async () => {
  const first = await openAt('/reports/financial-reports/trial-balance');
  // Three accounts and the two headings Capital and Bank.
  await expect.poll(first.rows).toHaveLength(5);
  const grid = first.screen.getByRole('grid');
  await userEvent.selectOptions(first.screen.getByLabelText('Group'), 'None');
  await userEvent.click(first.screen.getByRole('button', { name: 'Debit' }));
  await userEvent.fill(first.screen.getByLabelText('Find'), 'ca');
  // Enter leaves Find for the list, and each F2 marks a row and moves on, so the first two are
  // marked.
  await userEvent.keyboard('{Enter}{F2}{F2}');
  await expect.poll(first.rows).toEqual(['✓CashBank600.00', '✓CanaraBank300.00', 'CapitalCapital900.00']);
  await expect.element(grid).toHaveFocus();
  const { href } = first.router.state.location;
  await first.screen.unmount();

  const second = await openAt(href);
  await expect.poll(second.rows).toEqual(['✓CashBank600.00', '✓CanaraBank300.00', 'CapitalCapital900.00']);
  // The first address had no dates; these come from the financial year and were written into it.
  expect(second.router.state.location.search).toMatchObject({
    start_date: '2025-04-01',
    end_date: '2026-03-31',
    sel: ['cash', 'can'],
  });
  await expect.element(second.screen.getByText('2 marked')).toBeVisible();
});
