/*
 * Takes the session away from under an account form and gives it back, to pin down when the form
 * outlives the loss. Typed text keeps the form in place, disabled until a session returns; an
 * empty form goes. The other tests cover a save that is still under way when the session ends, and
 * leaving the form while no session is there.
 */
import { listAccountGroups } from '@zarvo/native-contract/books/account-groups/account-groups';
import { createAccount } from '@zarvo/native-contract/books/accounts/accounts';
import { Refusal } from '@zarvo/service/refusal';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { answered, lateAnswer, recorded } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

const CUSTOMER = { id: 'Customer', name: 'Customer', display_order: 0, statement: '' };
const BOOKS = [recorded('account_types', [CUSTOMER]), answered(listAccountGroups, { data: [] })];

test('a form that is being typed goes on where the main device has moved to, and begins anew once nothing is typed', async () => {
  const { screen, changeSession } = await openApp('/accounts/add', { answers: BOOKS });
  const name = screen.getByLabelText('Account name', { exact: true });
  await expect.element(name).toHaveFocus();
  await userEvent.keyboard('Rama');

  changeSession(null);
  await expect.element(name).toBeDisabled();
  changeSession({ mode: 'connected_primary', apiBaseUrl: 'http://127.0.0.1:4200' });
  await expect.element(name).toHaveFocus();
  // Nothing is clicked first: the text becomes `Rama Rao` only if the focus is back and the caret
  // still stands after `Rama`.
  await userEvent.keyboard(' Rao');
  await expect.element(name).toHaveValue('Rama Rao');

  // With the field emptied there is nothing to lose, so the same loss of the session now removes
  // the form.
  await userEvent.clear(name);
  changeSession(null);
  await expect.element(name).not.toBeInTheDocument();
});

test('a form stays also where the engine ends over its save', async () => {
  // The test holds this answer back, so that the session can end between the sending of the save
  // and its refusal.
  const save = lateAnswer<Refusal>();
  const { screen, changeSession, sent } = await openApp('/accounts/add', {
    answers: [answered(createAccount, () => save.promise), ...BOOKS],
  });
  const name = screen.getByLabelText('Account name', { exact: true });
  await expect.element(name).toHaveFocus();
  // The three Enters carry the focus on to the opening balance, where the end of the test expects
  // it again; F3 saves from there.
  await userEvent.keyboard('Rama{Enter}Tenali{Enter}customer{Enter}{F3}');
  // The save must have been sent before the session goes, or the refusal below would answer
  // nothing.
  await expect.poll(() => sent(createAccount)).toHaveLength(1);
  changeSession(null);
  save.resolve(new Refusal(500, 'The engine has ended.'));
  await expect.element(screen.getByText('The engine has ended.')).toBeVisible();
  changeSession({ apiBaseUrl: 'http://127.0.0.1:4200' });
  await expect.element(name).toHaveValue('Rama');
  // The keys go on where they were.
  await expect.element(screen.getByLabelText('Opening balance', { exact: true })).toHaveFocus();
});

test('whoever leaves a form whose books are away chooses books anew', async () => {
  const { screen, changeSession, router } = await openApp('/accounts/add', { answers: BOOKS });
  const name = screen.getByLabelText('Account name', { exact: true });
  await expect.element(name).toHaveFocus();
  await userEvent.keyboard('Rama');
  changeSession(null);
  await expect.element(name).toBeDisabled();
  // The navigation isn't awaited, because the form first asks whether to leave and the click below
  // answers that.
  void router.navigate({ to: '/settings/keyboard' });
  await userEvent.click(screen.getByRole('alertdialog').getByRole('button', { name: /^Leave/ }));
  await expect.element(screen.getByRole('navigation', { name: 'Main menu' })).not.toBeInTheDocument();
});
