import { mergeAccounts, previewAccountMerge } from '@zarvo/native-contract/books/accounts/account-merge';
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import {
  ADMIN_LOCK_REQUIRED,
  readAdminLock,
  removeAdminPin,
  setAdminPin,
  unlockWithAdminPin,
} from '@zarvo/native-contract/books/admin-lock/admin-lock';
import { changeCompanyParticulars } from '@zarvo/native-contract/books/company/company';
import type { HttpRequest } from '@zarvo/service/http-message';
import { Refusal } from '@zarvo/service/refusal';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { sampleAccount } from '~/masters/testing/sample-account';
import { clearAdminUnlock } from '~/runtime/books/admin-unlock';
import { answered } from '~/testing/answered';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(async () => {
  clearAdminUnlock();
  await closeApp();
});

const MERGED = [
  sampleAccount({ id: 'ravi00000000001', display_name: 'Ravi Kumar' }),
  sampleAccount({ id: 'ravi00000000002', display_name: 'Ravikumar Traders' }),
];

/** An engine that changes nothing without the PIN 2468. */
function lockedEngine() {
  const change = ({ request }: { request: HttpRequest }) =>
    request.headers['x-zarvo-admin-unlock'] === 'key'
      ? undefined
      : new Refusal(403, 'The admin PIN is needed.', ADMIN_LOCK_REQUIRED);
  const merged = (id: string, name: string) => ({ id, name, type: 'Customer', opening: 0, balance: 0 });
  const remove = merged('ravi00000000001', 'Ravi Kumar');
  const keep = merged('ravi00000000002', 'Ravikumar Traders');
  return [
    answered(unlockWithAdminPin, { token: 'key', idle_seconds: 900 }),
    answered(listAccounts, MERGED),
    answered(previewAccountMerge, {
      data: {
        ...{
          remove,
          keep,
          opening_after: 0,
          balance_after: 0,
          taken: {},
          postings: 0,
          bills: 0,
          vouchers: 0,
          cheques: 0,
        },
        ...{ stock_entries: 0, addresses: 0, same_addresses: 0, subaccounts: 0, setup: 0, drafts: 0 },
      },
    }),
    answered(mergeAccounts, change),
    answered(changeCompanyParticulars, change),
  ];
}

test.each([
  ['typed', '2468{Enter}'],
  ['refused', '{Escape}'],
])('once the PIN is %s, the focus is back in the field that was typed into', async (_, keys) => {
  const { screen } = await openApp('/settings/company', { answers: lockedEngine() });
  await expect.element(screen.getByLabelText('Address', { exact: true })).toHaveFocus();
  await userEvent.keyboard('12 Main Road{F3}');
  await expect.element(screen.getByLabelText('PIN', { exact: true })).toHaveFocus();
  await userEvent.keyboard(keys);
  await expect.element(screen.getByLabelText('PIN', { exact: true })).not.toBeInTheDocument();
  await expect.element(screen.getByLabelText('Address', { exact: true })).toHaveFocus();
});

test('a question that is still open keeps the focus', async () => {
  const [remove, keep] = MERGED;
  const address = `/accounts/transfer?remove=${remove?.id}&keep=${keep?.id}`;
  const { screen } = await openApp(address, { answers: lockedEngine() });
  await expect.element(screen.getByRole('button', { name: 'Merge', exact: true })).toBeEnabled();
  await userEvent.keyboard('{F3}{Tab}{Enter}');
  await expect.element(screen.getByLabelText('PIN', { exact: true })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  const question = screen.getByRole('dialog');
  await expect.element(question).toHaveTextContent('The admin PIN is needed.');
  await expect.element(question.getByRole('button', { name: 'Merge' })).toHaveFocus();
});

test('the PIN is removed as the help tells it: typed, left with Escape, and the key pressed', async () => {
  const { screen, sent } = await openApp('/settings/admin-lock', {
    answers: [
      answered(readAdminLock, { pin_set: true, unlocked: false, unlocked_seconds_left: 0 }),
      answered(removeAdminPin, undefined),
    ],
  });
  await expect.element(screen.getByLabelText('Current PIN')).toHaveFocus();
  await userEvent.keyboard('2468{Escape}{Control>}{Delete}{/Control}');
  await expect.element(screen.getByText(/^Admin PIN removed/)).toBeVisible();
  expect(sent(removeAdminPin)).toMatchObject([{ body: { current: '2468' } }]);
});

test('after the first PIN is set, the next change begins at the current one', async () => {
  let pin_set = false;
  const { screen } = await openApp('/settings/admin-lock', {
    answers: [
      answered(readAdminLock, () => ({ pin_set, unlocked: false, unlocked_seconds_left: 0 })),
      answered(setAdminPin, () => {
        pin_set = true;
        return { recovery_code: 'AB12' };
      }),
    ],
  });
  await expect.element(screen.getByLabelText('PIN', { exact: true })).toHaveFocus();
  await userEvent.keyboard('2468{Enter}2468{Enter}');
  await expect.element(screen.getByLabelText('Current PIN')).toHaveFocus();
});
