/*
 * Drives the merge screen in a browser, by keys where it can, against answers held in the test.
 * The first test goes from choosing two accounts through a refused merge to one that succeeds; the
 * second opens a pair that the books refuse to preview. The ids in the address are checked as
 * well, since they hold the screen's choice.
 */
import {
  type AccountMergePreview,
  mergeAccounts,
  previewAccountMerge,
} from '@zarvo/native-contract/books/accounts/account-merge';
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { Refusal } from '@zarvo/service/refusal';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';
import { sampleAccount } from '../testing/sample-account';

const TWICE = sampleAccount({ id: 'account00000001', display_name: 'Ravi Kumar' });
const KEPT = sampleAccount({ id: 'account00000002', display_name: 'Ravikumar Traders' });
const CASH = sampleAccount({ id: 'account00000003', display_name: 'Cash' });
const RULE = 'Two parties merge whatever their types.';

/**
 * Amounts above zero are debit: 350 Dr and 400 Cr leave 50 Cr, hence `balance_after` is -50. The
 * counts of 0 are there to be left out of the list.
 */
const preview: AccountMergePreview = {
  remove: { id: TWICE.id, name: 'Ravi Kumar', type: 'Customer', opening: 100, balance: 350 },
  keep: { id: KEPT.id, name: 'Ravikumar Traders', type: 'Supplier', opening: 0, balance: -400 },
  opening_after: 100,
  balance_after: -50,
  taken: { phone: '9848012345', representative: 'SURESH' },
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

test('two accounts are merged by keys, after a question that shows what goes wrong', async () => {
  let accounts = [TWICE, KEPT, CASH];
  // Makes the first merge fail and the next one succeed.
  let busy = true;
  const { screen, asked, sent, path } = await openApp('/accounts/transfer', {
    answers: [
      answered(listAccounts, () => accounts),
      answered(previewAccountMerge, { data: preview }),
      answered(mergeAccounts, ({ body }) => {
        if (busy) {
          busy = false;
          return new Refusal(400, 'The books are busy.');
        }
        // Later reads of the accounts must lack the removed one, as they would after a real merge.
        accounts = accounts.filter(({ id }) => id !== body.remove);
        return undefined;
      }),
    ],
  });
  const remove = screen.getByRole('combobox', { name: 'Account to remove' });
  await expect.element(remove).toHaveFocus();
  await expect.element(screen.getByText('Choose the account to remove.')).toBeVisible();
  // Enter takes the match and goes on to the next field, so “traders” is typed into the account to
  // keep.
  await userEvent.keyboard('ravi k{Enter}traders{Enter}');
  await expect.element(screen.getByText('F3 merges Ravi Kumar into Ravikumar Traders')).toBeVisible();
  await expect.element(screen.getByRole('row', { name: 'Balance' })).toHaveTextContent('₹50.00 Cr');
  await expect.element(screen.getByText('1 — become further addresses')).toBeVisible();
  expect(await accessibilityFaults('main')).toEqual([]);

  await userEvent.keyboard('{F3}');
  const question = screen.getByRole('dialog', { name: 'Merge Ravi Kumar into Ravikumar Traders?' });
  await expect
    .element(question)
    .toHaveTextContent('gets what it lacks: phone 9848012345, representative SURESH.');
  // Tab reaches the button that confirms, so that a single Enter straight after F3 isn't what this
  // test relies on.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The books are busy.');
  // The question stays open after the refusal, and the merge is tried again from there.
  await userEvent.click(screen.getByRole('dialog').getByRole('button', { name: 'Merge' }));
  await expect.element(screen.getByText('Ravi Kumar merged into Ravikumar Traders.')).toBeVisible();
  await expect.element(remove).toHaveFocus();
  await expect.element(remove).toHaveValue('');
  // The kept account stays chosen, while the removed one leaves the address.
  await expect.poll(path).toBe(`/accounts/transfer?keep=${KEPT.id}`);
  // The refused try was a POST too, so the last one is looked up: only requests after the
  // successful merge count below.
  const merge = asked.findLastIndex(({ method }) => method === 'POST');
  expect(sent(mergeAccounts).at(-1)?.body).toEqual({ remove: TWICE.id, keep: KEPT.id });
  // What is gone can't be previewed any more.
  expect(asked.slice(merge + 1).map(({ path }) => path)).not.toContain('/api/zarvo/account-merge');
});

test('a pair that can’t be merged says so, and an account is never merged into itself', async () => {
  // Both ids come from the address, so the preview is asked for without a choice being made.
  const { screen, path } = await openApp(`/accounts/transfer?remove=${TWICE.id}&keep=${CASH.id}`, {
    answers: [
      answered(listAccounts, [TWICE, KEPT, CASH]),
      answered(previewAccountMerge, new Refusal(400, RULE)),
    ],
  });
  await expect.element(screen.getByRole('alert')).toHaveTextContent(RULE);
  await expect.element(screen.getByRole('button', { name: 'Merge' })).toBeDisabled();
  // Cash is already the account to keep. Choosing it as the one to remove must clear that side, so
  // `keep` is gone from the address.
  await userEvent.fill(screen.getByRole('combobox', { name: 'Account to remove' }), 'cash');
  await userEvent.keyboard('{Enter}');
  await expect.poll(path).toBe(`/accounts/transfer?remove=${CASH.id}`);
});
