/*
 * Follows the links between two reports in the opened app: from a product's customers to what one
 * of them bought, then back to all who had that product. Both calls are answered with the same
 * single sale, so the test is about focus, keys and the choices carried in the address rather than
 * about figures.
 */
import {
  type PartyProductRow,
  partyProductAnalysisApi,
} from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

/**
 * Two units at 5 make the amount of 10, on credit and with nothing returned. The party and product
 * ids match `at=ravi` and `product=urea` in the address below.
 */
const SALE: PartyProductRow = {
  ...{
    id: 'l1',
    kind: 'SIN',
    payment: 'credit',
    party_id: 'ravi',
    party_name: 'Ravi',
    party_type: 'Customer',
  },
  ...{
    area: 'TENALI',
    phone: '',
    product_id: 'urea',
    product_name: 'Urea 45kg',
    company: '',
    group_name: '',
  },
  ...{ batch: '', invoice_id: 'b1', invoice_number: 'P-1', book_reference: 'P-1', date: '2026-06-01' },
  ...{ quantity: 2, amount: 10, recorded_amount: 10, current_pack_quantity: 90, return_quantity: 0 },
  ...{ return_amount: 0, return_recorded_amount: 0, return_current_pack_quantity: 0, price: 5 },
  amount_known: true,
};

test('a product’s customers lead to what each bought, and from there back to who else had it', async () => {
  const { router } = await openApp(
    '/reports/analytical-reports/product-vs-customer-sales?product=urea&order=party&pay=credit&at=ravi',
    {
      answers: [
        answered(partyProductAnalysisApi.productParty, { data: { rows: [SALE] } }),
        answered(partyProductAnalysisApi.partyProduct, { data: { rows: [SALE] } }),
      ],
    },
  );
  // Read anew at each call, because every step replaces the location.
  const location = () => router.state.location;
  const customers = page.getByRole('grid', { name: 'Product vs Customer Sales' });
  await expect.element(customers.getByText('Ravi')).toBeVisible();
  // Enter goes to whatever has the focus, so the grid must have it first; `at=ravi` has put it
  // there.
  await expect.element(customers).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  const products = page.getByRole('treegrid', { name: 'Customer vs Product Sales' });
  await expect.element(products.getByText('P-1')).toBeVisible();
  // The customer is the subject now, the product has become the one chosen item, and the payment
  // filter came along.
  expect(location().search).toMatchObject({ party: 'ravi', items: ['urea'], pay: 'credit' });

  await userEvent.keyboard('{Control>}{ArrowDown}{/Control}');
  await expect.element(products).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}');
  // The button is enabled only when the active line has a product, so this wait also makes sure
  // that F5 has a line to act on.
  await expect.element(page.getByRole('button', { name: 'Customers of product' }).first()).toBeEnabled();
  await userEvent.keyboard('{F5}');
  // By village now, as the report opens without other choices.
  const villages = page.getByRole('treegrid', { name: 'Product vs Customer Sales' });
  await expect.element(villages.getByText('Ravi')).toBeVisible();
  expect(location().search).toMatchObject({ product: 'urea', pay: 'credit' });
});
