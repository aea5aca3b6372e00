import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openApp } from '~/testing/open-app';

const ITEM = {
  id: 'item0000000zinc',
  entry_type: 'ITEM',
  name: 'Zinc',
  packing_label: '',
  quantity_on_hand: -3,
  sale_price: 5,
  batches: [],
};

test('what can’t be read says so in place of zeros; an alert folds away and opens its item’s ledger', async () => {
  const { router } = await openApp('/status', {
    answer: ({ path }) => {
      if (path === '/api/zarvo/document-register') return { status: 500, body: { message: 'Broken.' } };
      if (path === '/api/zarvo/items') return { body: [ITEM] };
      return undefined;
    },
  });
  await expect.element(page.getByText("Today's bills could not be loaded.")).toBeVisible();
  await expect.element(page.getByRole('link', { name: 'Sales today —' })).toBeVisible();
  await expect.element(page.getByRole('link', { name: 'Cash in hand ₹0.00' })).toBeVisible();

  const alerts = page.getByRole('treegrid', { name: 'Stock alerts' });
  const zinc = alerts.getByText('Zinc');
  await expect.element(zinc).toBeVisible();
  const heading = alerts.getByText('Below zero stock (1)');
  await userEvent.click(heading);
  await expect.element(zinc).not.toBeInTheDocument();
  await expect.poll(() => router.state.location.search).toMatchObject({ fold: ['group:negative'] });
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(zinc).toBeVisible();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.poll(() => router.state.location.pathname).toBe('/reports/stock-reports/ledger');
  expect(router.state.location.search).toMatchObject({ item: ITEM.id, start_date: '2026-04-01' });
  router.history.back();
  await expect.poll(() => router.state.location.search).toMatchObject({ at: `negative:${ITEM.id}` });
  await expect.element(alerts).toHaveFocus();
});
