import type { Charge } from '@zarvo/native-contract/books/charges/charges';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(closeApp);

const NO_ACCOUNT = { posting_account: '', posting_account_name: '', lines: 0 };

test('charges are kept by keys; one that could not be saved stays as typed', async () => {
  const charges: Charge[] = [
    { id: 'c1', name: 'Freight', kind: 'ADDG', gst_rate: 18, hsn: '996511', ...NO_ACCOUNT, lines: 1200 },
    { id: 'c2', name: 'Hamali', kind: 'ADD', gst_rate: 0, hsn: '', ...NO_ACCOUNT, posting_account: 'a2' },
  ];
  const { screen, asked } = await openApp('/stock/charges', {
    answer: ({ method, path, body }) => {
      if (path === '/api/zarvo/accounts') {
        const account = { opening_balance_type: 'debit', addresses: [] };
        return {
          body: [
            { id: 'a1', display_name: 'Loading', account_type: 't1', ...account },
            { id: 'a2', display_name: 'Rama Traders', account_type: 't2', ...account },
            { id: 'a3', display_name: 'Sita Stores', account_type: 't2', ...account },
          ],
        };
      }
      if (path === '/api/collections/account_types/records') {
        const types = [
          { id: 't1', name: 'Income' },
          { id: 't2', name: 'Customer' },
        ];
        return { body: { items: types, totalItems: 2 } };
      }
      if (!path.startsWith('/api/zarvo/charges')) return;
      if (method === 'GET') return { body: { items: charges } };
      if (method === 'POST') return { status: 400, body: { message: 'The books are busy.' } };
      Object.assign(charges.find(({ id }) => path.endsWith(id)) ?? {}, body);
      return {};
    },
  });
  await expect.element(screen.getByRole('grid', { name: 'Add / Less Charges' })).toHaveFocus();
  await expect.element(screen.getByText('Rama Traders')).toBeVisible();
  await expect
    .element(screen.getByText("1 without an account post to the bill book's account"))
    .toBeVisible();
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Freight is on 1,200 bill lines and cannot be deleted.');

  // Without GST there is no rate, and none comes back by itself.
  await userEvent.keyboard('{ArrowUp}{ArrowRight}{Enter}{ArrowUp}{Enter}');
  await expect.element(screen.getByText('Add + GST')).not.toBeInTheDocument();
  await userEvent.keyboard('{F9}Packing{Enter}{F3}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Not saved — Packing: The books are busy.');
  expect(await accessibilityFaults('main')).toEqual([]);
  const sent = asked.filter(({ method }) => method !== 'GET').map(({ method, body }) => [method, body]);
  expect(sent).toEqual([
    ['PUT', { name: 'Freight', kind: 'ADD', gst_rate: 0, hsn: '996511', posting_account: '' }],
    ['POST', { name: 'Packing', kind: 'ADD', gst_rate: 0, hsn: '', posting_account: '' }],
  ]);
  await expect.element(screen.getByText('Packing', { exact: true })).toBeVisible();
  await expect.element(screen.getByText('Changed')).toBeVisible();
});
