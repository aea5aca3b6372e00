import type { AccountMergePreview } from '@zarvo/native-contract/books/accounts/account-merge';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { closeApp, openApp } from '~/testing/open-app';
import { sampleAccount } from '../testing/sample-account';

const TWICE = sampleAccount({ id: 'account00000001', display_name: 'Ravi Kumar' });
const KEPT = sampleAccount({ id: 'account00000002', display_name: 'Ravikumar Traders' });
const CASH = sampleAccount({ id: 'account00000003', display_name: 'Cash' });
const RULE = 'Two parties merge whatever their types.';

const preview: AccountMergePreview = {
  remove: { id: TWICE.id, name: 'Ravi Kumar', type: 'Customer', opening: 100, balance: 350 },
  keep: { id: KEPT.id, name: 'Ravikumar Traders', type: 'Supplier', opening: 0, balance: -400 },
  opening_after: 100,
  balance_after: -50,
  postings: 1200,
  bills: 0,
  vouchers: 0,
  cheques: 0,
  stock_entries: 0,
  addresses: 1,
  same_addresses: 0,
  subaccounts: 0,
  setup: 0,
  drafts: 0,
};

afterEach(closeApp);

test('two accounts are merged by keys, after a question that shows what goes wrong', async () => {
  let accounts = [TWICE, KEPT, CASH];
  let busy = true;
  const { screen, asked, path } = await openApp('/accounts/transfer', {
    answer: ({ method, path, body }) => {
      if (path === '/api/zarvo/accounts') return { body: accounts };
      if (path !== '/api/zarvo/account-merge') return;
      if (method === 'GET') return { body: { data: preview } };
      if (busy) {
        busy = false;
        return { status: 400, body: { message: 'The books are busy.' } };
      }
      accounts = accounts.filter(({ id }) => id !== body.remove);
      return {};
    },
  });
  const remove = screen.getByRole('combobox', { name: 'Account to remove' });
  await expect.element(remove).toHaveFocus();
  await expect.element(screen.getByText('Choose the account to remove.')).toBeVisible();
  await userEvent.keyboard('ravi k{Enter}traders{Enter}');
  await expect.element(screen.getByText('F3 merges Ravi Kumar into Ravikumar Traders')).toBeVisible();
  await expect.element(screen.getByRole('row', { name: 'Balance' })).toHaveTextContent('₹50.00 Cr');
  await expect.element(screen.getByText('1 — become further addresses')).toBeVisible();
  expect(await accessibilityFaults('main')).toEqual([]);

  await userEvent.keyboard('{F3}{Tab}{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The books are busy.');
  await userEvent.click(screen.getByRole('dialog').getByRole('button', { name: 'Merge' }));
  await expect.element(screen.getByText('Ravi Kumar merged into Ravikumar Traders.')).toBeVisible();
  await expect.element(remove).toHaveFocus();
  await expect.element(remove).toHaveValue('');
  expect(path()).toBe(`/accounts/transfer?keep=${KEPT.id}`);
  const merge = asked.findLastIndex(({ method }) => method === 'POST');
  expect(asked[merge]?.body).toEqual({ remove: TWICE.id, keep: KEPT.id });
  // What is gone can't be previewed any more.
  expect(asked.slice(merge + 1).map(({ path }) => path)).not.toContain('/api/zarvo/account-merge');
});

test('a pair that can’t be merged says so, and an account is never merged into itself', async () => {
  const { screen, path } = await openApp(`/accounts/transfer?remove=${TWICE.id}&keep=${CASH.id}`, {
    answer: ({ path }) => {
      if (path === '/api/zarvo/accounts') return { body: [TWICE, KEPT, CASH] };
      return path === '/api/zarvo/account-merge' ? { status: 400, body: { message: RULE } } : undefined;
    },
  });
  await expect.element(screen.getByRole('alert')).toHaveTextContent(RULE);
  await expect.element(screen.getByRole('button', { name: 'Merge' })).toBeDisabled();
  await userEvent.fill(screen.getByRole('combobox', { name: 'Account to remove' }), 'cash');
  await userEvent.keyboard('{Enter}');
  await expect.poll(path).toBe(`/accounts/transfer?remove=${CASH.id}`);
});
