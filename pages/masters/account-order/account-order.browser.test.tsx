/*
 * Drives the account order screen in a browser against answers held in the test. A type is moved
 * by key and moved back, a place below 1 is refused, and a typed place is saved as the full list
 * of ids. The saved ids become the next answer for the types, so a later read agrees with what was
 * sent.
 */
import { listAccountTypes, saveAccountTypeOrder } from '@zarvo/native-contract/books/accounts/account-types';
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';
import { sampleAccount } from '../testing/sample-account';

test('types move by key or by a typed place, and the whole order is saved', async () => {
  const typesOf = (names: string[]) => names.map((name, place) => ({ id: name, name, display_order: place }));
  let types = typesOf(['Cash', 'Bank', 'Sales', 'Income']);
  const { screen, sent } = await openApp('/settings/account-order', {
    answers: [
      answered(listAccounts, [sampleAccount({ account_type: 'Bank' })]),
      answered(listAccountTypes, () => ({ data: types })),
      answered(saveAccountTypeOrder, ({ body }) => {
        types = typesOf(body.ids);
      }),
    ],
  });
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  // The text of a row is its cells run together: place 2, name Bank, one account.
  await expect.element(screen.getByRole('row').nth(1)).toHaveTextContent('2Bank1');
  const save = screen.getByRole('button', { name: 'Save' });
  await userEvent.keyboard('{Alt>}{ArrowDown}{/Alt}');
  await expect.element(screen.getByText('Order changed — F3 saves')).toBeVisible();
  await userEvent.keyboard('{Alt>}{ArrowUp}{/Alt}');
  // Moved down and up again, the order equals the saved one, so there is nothing to save.
  await expect.element(save).toBeDisabled();

  await userEvent.keyboard('0{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The order must be 1 or more.');
  // Backspace takes away the refused 0. Place 99 lies past the fourth and last place, so Cash goes
  // to the end.
  await userEvent.keyboard('{Backspace}99{Enter}{F3}');
  await expect
    .element(screen.getByText('Order saved. The trial balance and final accounts follow it.'))
    .toBeVisible();
  expect(sent(saveAccountTypeOrder)[0]?.body.ids).toEqual(['Bank', 'Sales', 'Income', 'Cash']);
  await expect.element(save).toBeDisabled();
});
