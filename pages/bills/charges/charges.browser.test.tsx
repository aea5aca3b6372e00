import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import {
  type Charge,
  createCharge,
  listCharges,
  updateCharge,
} from '@zarvo/native-contract/books/charges/charges';
import { Refusal } from '@zarvo/service/refusal';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { sampleAccount } from '~/masters/testing/sample-account';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered, recorded } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

const NO_ACCOUNT = { posting_account: '', posting_account_name: '', lines: 0 };

test('charges are kept by keys; one that could not be saved stays as typed', async () => {
  const charges: Charge[] = [
    { id: 'c1', name: 'Freight', kind: 'ADDG', gst_rate: 18, hsn: '996511', ...NO_ACCOUNT, lines: 1200 },
    { id: 'c2', name: 'Hamali', kind: 'ADD', gst_rate: 0, hsn: '', ...NO_ACCOUNT, posting_account: 'a2' },
  ];
  const { screen, sent } = await openApp('/stock/charges', {
    answers: [
      answered(listAccounts, [
        sampleAccount({ id: 'a1', display_name: 'Loading', account_type: 't1' }),
        sampleAccount({ id: 'a2', display_name: 'Rama Traders', account_type: 't2' }),
        sampleAccount({ id: 'a3', display_name: 'Sita Stores', account_type: 't2' }),
      ]),
      recorded('account_types', [
        { id: 't1', name: 'Income', display_order: 1, statement: '' },
        { id: 't2', name: 'Customer', display_order: 2, statement: '' },
      ]),
      answered(listCharges, () => ({ items: charges })),
      answered(createCharge, new Refusal(400, 'The books are busy.')),
      answered(updateCharge, ({ parameters, body }) => {
        Object.assign(charges.find(({ id }) => id === parameters.id) ?? {}, body);
      }),
    ],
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
  expect(sent(updateCharge).map(({ body }) => body)).toEqual([
    { name: 'Freight', kind: 'ADD', gst_rate: 0, hsn: '996511', posting_account: '' },
  ]);
  expect(sent(createCharge).map(({ body }) => body)).toEqual([
    { name: 'Packing', kind: 'ADD', gst_rate: 0, hsn: '', posting_account: '' },
  ]);
  await expect.element(screen.getByText('Packing', { exact: true })).toBeVisible();
  await expect.element(screen.getByText('Changed')).toBeVisible();
});
