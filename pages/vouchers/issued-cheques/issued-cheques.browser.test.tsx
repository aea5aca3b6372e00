/*
 * Drives the issued cheques screen in a browser with keys and clicks, while the tests themselves
 * supply the answers of the books. `openApp` opens an address with those answers and returns the
 * screen together with `sent`, which lists the calls made to one operation. Some answers are
 * functions that read variables of their test, so the register can change while the screen stays
 * open. Most steps wait for focus or text before the next key, because a key pressed too early
 * would reach the wrong element.
 */
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { clearCheque, editCheque } from '@zarvo/native-contract/books/issued-cheques/cheque-changes';
import { listIssuedCheques } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import { Refusal } from '@zarvo/service/refusal';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { sampleAccount } from '~/masters/testing/sample-account';
import { refreshAnswers } from '~/runtime/books/query-cache';
import { answered, lateAnswer, recorded } from '~/testing/answered';
import { holdPhone } from '~/testing/hold-phone';
import { openApp } from '~/testing/open-app';
import { sampleCheque } from '../testing/sample-cheque';

/**
 * Shared by the tests that need one cheque; they vary it by spreading it into a new object, never
 * by changing it.
 */
const CHEQUE = sampleCheque();

test('Escape leaves a cheque alone while it is saved, so that a refusal is read', async () => {
  // The promise runs its executor at once, so `refuse` is the real function by the time the app
  // opens. The empty one only gives the variable a value until then.
  let refuse = () => {};
  const refusal = new Promise<Refusal>(resolve => {
    // The refusal is the value the promise resolves to, not a rejection.
    refuse = () => resolve(new Refusal(409, 'This cheque is cancelled.'));
  });
  // `at` names the row where the cursor starts, so F6 acts on this cheque without any movement in
  // the list.
  const { screen, sent } = await openApp(`/transactions/accounting/issued-cheques?at=${CHEQUE.id}`, {
    answers: [answered(listIssuedCheques, { data: [CHEQUE] }), answered(clearCheque, () => refusal)],
  });
  const list = screen.getByRole('grid');
  await expect.element(list).toHaveFocus();
  await expect.element(screen.getByText('000123')).toBeVisible();
  await userEvent.keyboard('{F6}');
  await expect.element(screen.getByLabelText('Action', { exact: true })).toHaveFocus();
  await expect.element(screen.getByText('The books have no payment of it', { exact: false })).toBeVisible();
  await userEvent.keyboard('{F3}');
  // Escape has to fall while the save is under way, so the test first waits until the call has
  // gone out. Its answer hangs until `refuse` runs.
  await expect.poll(() => sent(clearCheque)).toHaveLength(1);
  // This must leave the strip open, or the refusal that follows would have no place to be read.
  await userEvent.keyboard('{Escape}');
  refuse();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('This cheque is cancelled.');
  // With the answer in, the same key closes the strip and the list gets the focus back.
  await userEvent.keyboard('{Escape}');
  await expect.element(list).toHaveFocus();
  await expect.element(screen.getByLabelText('Action', { exact: true })).not.toBeInTheDocument();
});

test('cheque after cheque is cleared where the cursor stands, and each says what it has to say', async () => {
  // Plays the register: clearing a cheque deletes its id, and the next answer lists what is left.
  const pending = new Set(['1', '2', '3', '4', '5', '6']);
  const cheques = () => [...pending].map(id => sampleCheque({ id, cheque_number: id }));
  const { screen, sent } = await openApp('/transactions/accounting/issued-cheques', {
    answers: [
      answered(listIssuedCheques, () => ({ data: cheques() })),
      answered(clearCheque, ({ parameters }) => void pending.delete(parameters.id)),
    ],
  });
  const list = screen.getByRole('grid');
  // Each row has one cell with this payee, so counting the cells counts the rows.
  await expect.element(list.getByRole('gridcell', { name: 'Ravi' })).toHaveLength(6);
  list.element().focus();
  // Two steps down from the first row put the cursor on cheque 3.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  const clearNext = async (keys: string) => {
    await userEvent.keyboard(`${keys}{F6}`);
    await expect.element(screen.getByLabelText('Action', { exact: true })).toHaveFocus();
    // The message of the clearance before must be gone by now, or the check after F3 could pass on
    // the old one.
    await expect.element(screen.getByText('Cheque cleared')).not.toBeInTheDocument();
    await userEvent.keyboard('{F3}');
    await expect.element(screen.getByText('Cheque cleared')).toBeVisible();
    await expect.element(list).toHaveFocus();
    // The set has already lost the cleared cheque, so this waits until the list has been fetched
    // again without it.
    await expect.element(list.getByRole('gridcell', { name: 'Ravi' })).toHaveLength(pending.size);
  };
  // After 3 the cursor stands on 4, and after 4 on 5. ArrowUp goes from 5 to 2, whose clearance
  // leads back to 5. End goes to 6, and as nothing follows 6, the cursor falls back to 5.
  for (const keys of ['', '', '{ArrowUp}', '{End}', '']) await clearNext(keys);
  expect(sent(clearCheque).map(({ parameters }) => parameters.id)).toEqual(['3', '4', '2', '6', '5']);
});

test('whoever cancels a cheque that the books have paid is told which payment has to go, too', async () => {
  const payment = { id: 'v1', number: 'PV-14', date: '2026-05-02', amount: 500 };
  const { screen } = await openApp(`/transactions/accounting/issued-cheques?at=${CHEQUE.id}`, {
    answers: [answered(listIssuedCheques, { data: [{ ...CHEQUE, payment }] })],
  });
  await expect.element(screen.getByText('000123')).toBeVisible();
  await userEvent.keyboard('{F6}');
  const action = screen.getByLabelText('Action', { exact: true });
  await expect.element(action).toHaveFocus();
  // A locator looks its element up each time it is checked, so it can be made before the advice is
  // on the screen.
  const advice = screen.getByText('PV-14 of 02-05-2026: delete that, too.', { exact: false });
  // The strip opens on another action than cancelling, and the advice belongs to cancelling alone.
  await expect.element(advice).not.toBeInTheDocument();
  await userEvent.selectOptions(action, 'Cancel cheque');
  await expect.element(advice).toBeVisible();
});

test('two people correct one cheque: what only one has changed stays, and the second reads what he replaces', async () => {
  // Reassigned below; the answer reads it at every fetch, so the next one brings the other
  // person's version.
  let cheque = CHEQUE;
  const { screen, sent } = await openApp(`/transactions/accounting/issued-cheques?at=${CHEQUE.id}`, {
    answers: [answered(listIssuedCheques, () => ({ data: [cheque] })), answered(editCheque, undefined)],
  });
  await expect.element(screen.getByText('000123')).toBeVisible();
  await userEvent.keyboard('{F4}');
  await userEvent.fill(screen.getByLabelText('Amount', { exact: true }), '700');
  // Stands for the other person's correction: the amount is changed by both, the note by that
  // person only.
  cheque = { ...CHEQUE, amount: 600, narration: 'Seeds' };
  refreshAnswers();
  // The strip compares with the cheque as listed at the time of saving, so the new amount has to
  // be in the list before F3.
  await expect.element(screen.getByRole('gridcell', { name: '600.00' })).toBeVisible();
  await userEvent.keyboard('{F3}');
  await expect
    .element(screen.getByText('Somebody had meanwhile set Amount to 600: what you typed stands now.'))
    .toBeVisible();
  // The typed amount wins where both have changed it, and the note that was not touched here keeps
  // the other's text.
  expect(sent(editCheque)[0]?.body).toMatchObject({ amount: 700, narration: 'Seeds' });
});

test('a new cheque is dated as it was issued until somebody types its date, which lies near that day', async () => {
  const { screen } = await openApp('/transactions/accounting/issued-cheques', {
    answers: [answered(listIssuedCheques, { data: [] })],
  });
  await screen.getByRole('button', { name: 'Issue cheque' }).click();
  const [issued, dated] = ['Issued', 'Chq.Date'].map(name => screen.getByLabelText(name, { exact: true }));
  // Narrows the types for the lines below; mapping two names gives two locators.
  if (!issued || !dated) throw new Error('A cheque has two dates.');
  await userEvent.fill(issued, '28-12-2023');
  await expect.element(dated).toHaveValue('28-12-2023');
  await userEvent.keyboard('{Enter}');
  await expect.element(dated).toHaveFocus();
  // Only day and month are typed. The year comes from the day of issue: 5 January nearest to
  // 28-12-2023 lies in 2024.
  await userEvent.keyboard('0501{Enter}');
  await expect.element(dated).toHaveValue('05-01-2024');
  // The date has been typed by now, so moving the day of issue must leave it as it is.
  await userEvent.fill(issued, '29-12-2023');
  await expect.element(dated).toHaveValue('05-01-2024');
});

test('a payee that is typed before the types of accounts have come is a supplier all the same', async () => {
  const late = lateAnswer();
  const account = (name: string, account_type: string) =>
    sampleAccount({ id: name, display_name: name, account_type });
  const { screen } = await openApp('/transactions/accounting/issued-cheques', {
    answers: [
      answered(listIssuedCheques, { data: [] }),
      answered(listAccounts, [account('Purchases', 'Purchases'), account('Purna Steels', 'Supplier')]),
      recorded('account_types', async () => {
        // Holds back the types of accounts until `late.resolve()`, while the accounts themselves
        // are already there.
        await late.promise;
        return ['Purchases', 'Supplier'].map(name => ({ id: name, name, statement: '', display_order: 1 }));
      }),
    ],
  });
  await screen.getByRole('button', { name: 'Issue cheque' }).click();
  const payee = screen.getByRole('combobox', { name: 'Payee', exact: true }).last();
  payee.element().focus();
  // "pur" fits both accounts, and Purchases comes first. Enter is pressed before the types have
  // come, so nothing can yet tell which of the two is a supplier.
  await userEvent.keyboard('pur{Enter}');
  late.resolve();
  await expect.element(payee).toHaveTextContent('Purna Steels');
});

test('on a phone, nothing covers the button that saves a new cheque', async () => {
  // Comes before the app opens, so that the page is laid out for the phone from the start.
  await holdPhone();
  const { screen } = await openApp('/transactions/accounting/issued-cheques', {
    answers: [answered(listIssuedCheques, { data: [] })],
  });
  await screen.getByRole('button', { name: 'Issue cheque' }).click();
  const save = screen.getByRole('button', { name: 'Save', exact: true });
  await expect.element(save).toBeVisible();
  const { left, top, bottom } = save.element().getBoundingClientRect();
  // An element can count as visible and still lie under another. `elementFromPoint` gives the
  // topmost one, so probing 2 pixels inside the upper and the lower edge finds a bar that covers
  // either.
  const shown = [top + 2, bottom - 2].map(y => document.elementFromPoint(left + 10, y));
  expect(shown).toEqual([save.element(), save.element()]);
});
