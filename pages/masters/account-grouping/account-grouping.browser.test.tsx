/*
 * Drives the grouping screen in a browser, mostly by keyboard, with prepared answers in place of
 * the books, and checks both what is shown and what saveAccountGrouping receives. One test has the
 * save refused, the other lets it through. The arrow keys count grid columns, so another column
 * order breaks the typing here.
 */
import {
  listAccountGroups,
  saveAccountGrouping,
} from '@zarvo/native-contract/books/account-groups/account-groups';
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { Refusal } from '@zarvo/service/refusal';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';
import { sampleAccount } from '../testing/sample-account';

/**
 * Two accounts share a city, so that choosing Tenali leaves two of three.
 */
const accounts = [
  sampleAccount({ id: 'a1', display_name: 'Anand', city: 'Guntur' }),
  sampleAccount({ id: 'a2', display_name: 'Bharat', city: 'Tenali' }),
  sampleAccount({ id: 'a3', display_name: 'Chandra', city: 'Tenali' }),
];
const groups = ['Sundry Debtors', 'Sundry Creditors'].map(name => ({
  ...{ id: name, name, classification: '', schedule_number: 0 },
}));

test('what is typed under one choice stays under the next, and only changed accounts are sent', async () => {
  const { screen, sent, path } = await openApp('/accounts/grouping', {
    answers: [
      answered(listAccounts, accounts),
      answered(listAccountGroups, { data: groups }),
      answered(saveAccountGrouping, new Refusal(400, 'The books are busy.')),
    ],
  });
  await expect.element(screen.getByText('3 accounts', { exact: true })).toBeVisible();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  // Three steps right of the name is the group, past city and type. "sundry" begins both groups
  // and is the whole name of neither, so it is refused.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{ArrowRight}sundry{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('sundry could be Sundry Debtors');
  await userEvent.keyboard('sundry d{Enter}{Enter}{Enter}');

  // Hides Anand, whose new group isn't saved yet and must survive that. The option is in capitals
  // because the places are normalized.
  await userEvent.selectOptions(screen.getByLabelText('Place'), 'TENALI');
  await expect.element(screen.getByText('2 of 3 accounts')).toBeVisible();
  // Small letters and a double space show that the value is normalized. No field is picked first,
  // as the shared value starts with the representative.
  await userEvent.fill(screen.getByLabelText('to', { exact: true }), 'ravi  kumar');
  await userEvent.keyboard('{Enter}');
  await expect
    .element(screen.getByText('Representative RAVI KUMAR set for 2 accounts (F3 saves).'))
    .toBeVisible();
  expect(await accessibilityFaults('main')).toEqual([]);
  expect(path()).toBe('/accounts/grouping?place=TENALI');

  await userEvent.keyboard('{F3}');
  // A refused save must keep the changes: all three accounts still count as changed.
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Not saved — The books are busy.');
  await expect.element(screen.getByText('3 changed — F3 saves')).toBeVisible();
  // Each changed account goes with its three grouping fields, also those nobody touched. Anand's
  // area is sent as GUNTUR, which comes from his city.
  expect(sent(saveAccountGrouping)[0]?.body.accounts).toEqual([
    { id: 'a1', account_group: 'Sundry Debtors', representative: '', area: 'GUNTUR' },
    { id: 'a2', account_group: '', representative: 'RAVI KUMAR', area: 'TENALI' },
    { id: 'a3', account_group: '', representative: 'RAVI KUMAR', area: 'TENALI' },
  ]);
});

test('an account that no longer fits Find stays while the cursor is in it', async () => {
  const { screen, sent } = await openApp('/accounts/grouping?q=mahesh', {
    answers: [
      answered(
        listAccounts,
        accounts.map(account => ({ ...account, representative: 'MAHESH' })),
      ),
      answered(listAccountGroups, { data: groups }),
      answered(saveAccountGrouping, undefined),
    ],
  });
  await expect.element(screen.getByText('3 accounts', { exact: true })).toBeVisible();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  // All three accounts are found by their representative. After "suresh" Anand no longer fits, yet
  // the row must stay for the area to be typed into it. The last Enter takes the cursor to the
  // next account, and then Anand goes.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{ArrowRight}{ArrowRight}suresh{Enter}repalle{Enter}');
  await expect.element(screen.getByText('2 of 3 accounts')).toBeVisible();
  // F3 comes without Enter, so the save has to take in the text still being typed.
  await userEvent.keyboard('{ArrowRight}ravi{F3}');
  await expect.element(screen.getByText('2 accounts saved.')).toBeVisible();
  // For arrays toMatchObject also compares the length, so this proves that the untouched third
  // account isn't sent.
  expect(sent(saveAccountGrouping)[0]?.body.accounts).toMatchObject([
    { id: 'a1', representative: 'SURESH', area: 'REPALLE' },
    { id: 'a2', representative: 'RAVI', area: 'TENALI' },
  ]);
});
