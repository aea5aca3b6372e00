/*
 * Drives the add-account page by keystrokes against stubbed books, mostly typing on without
 * waiting for a save to be answered. Each test starts from `openForm`, whose stub refuses one
 * ledger name once and can hold a save open through `saving`. The tests then compare the names
 * that were sent, the path, the focus and the field values, to show where keys typed during a save
 * end up.
 */
import { listAccountGroups } from '@zarvo/native-contract/books/account-groups/account-groups';
import { createAccount, getAccount } from '@zarvo/native-contract/books/accounts/accounts';
import { listPlaces } from '@zarvo/native-contract/books/places/places';
import { wrongField } from '@zarvo/service/refusal';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { answered, lateAnswer, recorded } from '~/testing/answered';
import { keysArrive } from '~/testing/keys-arrive';
import { openApp } from '~/testing/open-app';
import { sampleAccount } from '../testing/sample-account';

/**
 * Every accepted account gets this same id, so whichever one was added last, its page is `PAGE`.
 */
const ID = 'account00000001';
const PAGE = `/accounts/${ID}`;

/** Books that refuse the ledger name of Sita once. */
async function openForm() {
  // Cleared by the first refusal, so a second attempt at Sita is accepted under whatever ledger
  // name it brings.
  let isTaken = true;
  // An object rather than a bare promise, so that a test can swap `answer` after the page is open.
  // A create waits for the promise that stands here when its request arrives; the default one is
  // already resolved.
  const saving = { answer: Promise.resolve() };
  const books = await openApp('/accounts/add', {
    answers: [
      answered(createAccount, async ({ body }) => {
        await saving.answer;
        if (!isTaken || body.legal_name !== 'Sita') return { data: ID };
        isTaken = false;
        return wrongField('display_name', 'Another account already has the ledger name Sita, Guntur.');
      }),
      recorded('account_types', [{ id: 't1', name: 'Customer', display_order: 1, statement: '' }]),
      answered(listPlaces, { data: [{ id: 'p', name: 'GUNTUR' }] }),
      answered(listAccountGroups, { data: [] }),
      answered(getAccount, sampleAccount({ id: ID, display_name: 'Rama' })),
    ],
  });
  // Keys sent before the field has the focus could land elsewhere, so no test gets the page
  // earlier.
  await expect.element(books.screen.getByLabelText('Account name', { exact: true })).toHaveFocus();
  const saved = () => books.sent(createAccount).map(({ body }) => body?.display_name);
  return { ...books, saved, saving };
}

test('accounts typed one after the other from a list are all added, and a refused one stays as it was typed', async () => {
  const { screen, saved, path } = await openForm();
  const typed = (name: string) => `${name}{Enter}gun{Enter}{Enter}cust{Enter}`;
  // Sent in one go, so each account is typed while the one before it may still be saving.
  await userEvent.keyboard(
    `${typed('Rama')}{F3}{F9}${typed('Lakshmi')}{F3}{F9}${typed('Sita')}{F3}{F9}${typed('Ravi')}{F3}`,
  );
  const name = screen.getByLabelText('Ledger name', { exact: true });
  await expect.element(name).toHaveAccessibleDescription(/^Another account/);
  await expect.element(name).toHaveFocus();
  await expect.element(name).toHaveValue('Sita, Guntur');
  await userEvent.keyboard(`{Pause}{Pause}{Pause}Sita, Brodipet{F3}{F9}${typed('Ravi')}{F3}`);
  await expect.poll(path).toBe(PAGE);
  // Ravi stands here once although he was keyed twice: the first time he came behind the refused
  // Sita and was dropped, neither saved nor written into her form.
  expect(saved()).toEqual([
    'Rama, Guntur',
    'Lakshmi, Guntur',
    'Sita, Guntur',
    'Sita, Brodipet',
    'Ravi, Guntur',
  ]);
});

test('letters typed on behind a new account open nothing of it until the hand has rested', async () => {
  const { screen, path } = await openForm();
  // The letters behind F3 include an r, which on the account's page opens a new receipt, as the
  // end of this test shows.
  await userEvent.keyboard('Rama{Enter}gun{Enter}{Enter}cust{Enter}{F3}ravi pls{Enter}');
  await expect.element(screen.getByRole('heading', { name: 'Rama' })).toHaveFocus();
  // An unchanged path proves something only once the keys have had their chance to act.
  await keysArrive();
  expect(path()).toBe(PAGE);
  await expect
    .element(screen.getByRole('toolbar', { name: 'Keyboard shortcuts' }))
    .toHaveTextContent('New account');
  await userEvent.keyboard('{Pause}{Pause}r');
  await expect.poll(path).toBe(`/transactions/accounting/new?type=receipt&account=${ID}`);
});

test('the menu has its letters at once on the page of an account that was just added', async () => {
  const { screen, path } = await openForm();
  await userEvent.keyboard('Rama{Enter}gun{Enter}{Enter}cust{Enter}{F3}');
  await expect.element(screen.getByRole('heading', { name: 'Rama' })).toHaveFocus();
  // No pause comes first, unlike in the test above: opening the menu is a deliberate step, so its
  // letters work at once.
  await userEvent.keyboard('{Alt>}2{/Alt}a');
  await expect.poll(path).toBe('/accounts');
});

test('a menu that was opened while an account is saved stays open over its page', async () => {
  const { screen, saving, path } = await openForm();
  const answer = lateAnswer();
  // Has to be in place before F3, since the stub picks up the promise when the request comes in.
  saving.answer = answer.promise;
  await userEvent.keyboard('Rama{Enter}gun{Enter}{Enter}cust{Enter}{F3}');
  await expect.element(screen.getByRole('button', { name: 'Saving…' })).toBeVisible();
  await userEvent.keyboard('{Alt>}2{/Alt}');
  answer.resolve();
  await expect.element(screen.getByRole('heading', { name: 'Rama' })).toBeVisible();
  await userEvent.keyboard('a');
  await expect.poll(path).toBe('/accounts');
});

test('whoever leaves a new account that is being saved gets where he has chosen, and to no account', async () => {
  const { screen, saved, saving, path } = await openForm();
  const typed = (name: string) => `${name}{Enter}gun{Enter}{Enter}cust{Enter}`;
  // Saves the form, picks the accounts list from the menu while the answer is held back, types
  // `next` behind that choice, and only then lets the books answer.
  const leave = async (keys: string, next: string) => {
    const answer = lateAnswer();
    saving.answer = answer.promise;
    await userEvent.keyboard(`${keys}{F3}`);
    await expect.element(screen.getByRole('button', { name: 'Saving…' })).toBeVisible();
    await userEvent.keyboard('{Alt>}2{/Alt}');
    await expect.element(screen.getByRole('menu').first()).toBeVisible();
    await userEvent.keyboard(`a${next}`);
    // The choice waits for the answer; leaving earlier would lose the form if the books refused
    // it.
    expect(path()).toBe('/accounts/add');
    answer.resolve();
  };
  // F9 is meant for the accounts list, where it begins another account. The path becomes `PAGE`
  // through Lakshmi's save, not Rama's.
  await leave(typed('Rama'), `{F9}${typed('Lakshmi')}{F3}`);
  await expect.poll(saved).toEqual(['Rama, Guntur', 'Lakshmi, Guntur']);
  await expect.poll(path).toBe(PAGE);

  // One that is refused stays, and nothing of what was typed for the other screen gets into it.
  await userEvent.keyboard('{Pause}{Pause}{F9}');
  const name = screen.getByLabelText('Account name', { exact: true });
  await expect.element(name).toHaveFocus();
  await leave(typed('Sita'), 'ravi');
  await expect
    .element(screen.getByLabelText('Ledger name', { exact: true }))
    .toHaveAccessibleDescription(/^Another account/);
  await expect.element(screen.getByText("What you typed after the save wasn't taken.").first()).toBeVisible();
  // Keys that simply run on after the refusal are kept out too, so the ledger name stays as it
  // was.
  await userEvent.keyboard('kumar{Enter}');
  await expect.element(screen.getByLabelText('Ledger name', { exact: true })).toHaveValue('Sita, Guntur');
  expect(path()).toBe('/accounts/add');
});
