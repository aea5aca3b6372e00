/*
 * Runs the statements in a browser with the engine's answers replaced by fixed data. The tests
 * follow what a user does with the keyboard and the mouse, and check the rows shown, the field in
 * focus, the address and the number of different questions sent. Each test opens the app anew with
 * its own answers, so none depends on another. Most checks poll, because answers and navigation
 * arrive later than the action.
 */
import { getBookDebits } from '@zarvo/native-contract/books/reports/outstanding/book-debits';
import { getCategoryOutstanding } from '@zarvo/native-contract/books/reports/outstanding/category-outstanding';
import { getCreditorsDebtors } from '@zarvo/native-contract/books/reports/outstanding/creditors-debtors';
import { getGroupOutstanding } from '@zarvo/native-contract/books/reports/outstanding/group-outstanding';
import { getPartyOutstanding } from '@zarvo/native-contract/books/reports/outstanding/party-outstanding';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

/**
 * One row of the engine's answer. Amounts are whole hundredths, so 123456 shows as 1,234.56. The
 * closing balance is sent without a sign and with a flag beside it: -700 becomes 700 with the
 * credit flag set. The name doubles as the id, which lets a test look for it in the address.
 */
const party = (account_name: string, city: string, closing: number) => ({
  ...{ account_id: account_name, account_name, city, mobile: '', account_type: 'Customer' },
  ...{ opening_balance: 0, opening_balance_is_credit: false, total_debits: closing, total_credits: 0 },
  ...{ closing_balance: Math.abs(closing), closing_balance_is_credit: closing < 0 },
});

test('only a choice that the answer cannot serve asks the engine again', async () => {
  // Anand has no city and so falls into the general group, which comes last; the other two share
  // TENALI.
  const data = [party('Anand', '', 123456), party('Bala', 'TENALI', 500), party('Chandra', 'TENALI', -700)];
  const { screen, sent } = await openApp('/reports/special-reports/customer-outstanding-statement', {
    answers: [answered(getPartyOutstanding, { data })],
  });
  const rows = () =>
    screen
      .getByRole('treegrid')
      .getByRole('row')
      .elements()
      .map(row => row.textContent);
  // Whatever is on the screen may be asked for anew at any time: what counts are different questions.
  const questions = () => new Set(sent(getPartyOutstanding).map(({ query }) => JSON.stringify(query))).size;
  // Five rows are two groups and three accounts. The last one is Anand, under the general group.
  await expect.poll(rows).toHaveLength(5);
  expect(rows()[4]).toContain('1,234.56');
  // Taken once the list is complete, so that the first question is already counted.
  const before = questions();

  await userEvent.selectOptions(screen.getByLabelText('Balances', { exact: true }), 'Credit');
  // The TENALI heading and Chandra, the one account in credit.
  await expect.poll(rows).toHaveLength(2);
  await userEvent.selectOptions(screen.getByLabelText('Balances', { exact: true }), 'Both');
  await userEvent.click(screen.getByLabelText('Summary'));
  await userEvent.fill(screen.getByLabelText('Find'), 'anand');
  // The summary leaves a name and one amount, and the heading counts and sums what was found, not
  // the whole group.
  await expect.poll(rows).toEqual(['▾* General (1)1,234.56', 'Anand1,234.56']);
  // Balances, summary and find were all served from the answer at hand.
  expect(questions()).toBe(before);

  // Another period is beyond that answer, so exactly one new question has to follow.
  await userEvent.fill(screen.getByLabelText('From', { exact: true }), '02-05-2026');
  await userEvent.keyboard('{Enter}');
  await expect.poll(questions).toBe(before + 1);
});

test('folded areas stay folded on the way back from a ledger, but hide nothing that is found', async () => {
  const data = [party('Anand', 'GUNTUR', 100), party('Bala', 'TENALI', 500)];
  const { screen, router, path } = await openApp('/reports/special-reports/customer-outstanding-statement', {
    answers: [answered(getPartyOutstanding, { data })],
  });
  const rows = () => screen.getByRole('treegrid').getByRole('row').elements().length;
  // Two areas with one account each.
  await expect.poll(rows).toBe(4);
  // Folding GUNTUR hides Anand but leaves the heading, so three rows remain.
  await userEvent.click(screen.getByText('GUNTUR (1)'));
  await userEvent.click(screen.getByText('Bala', { exact: true }));
  await userEvent.keyboard('{Enter}');
  await expect.poll(path).toContain('/ledger');
  router.history.back();
  // Focus is back in the list after returning, so the keyboard can go on from there.
  await expect.element(screen.getByRole('treegrid')).toHaveFocus();
  await expect.poll(rows).toBe(3);

  // What is found there stands in sight all the same, and is what Enter opens.
  await userEvent.fill(screen.getByLabelText('Find'), 'anand');
  // The GUNTUR heading and Anand: finding shows an account even inside a folded group.
  await expect.poll(rows).toBe(2);
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.poll(path).toContain('account=Anand');
});

test('a number of days counts once it is typed, and is held within its bounds', async () => {
  // The address asks for the accounts below the limit, so that the limit appears in the heading of
  // a column.
  const { screen, sent, path } = await openApp('/reports/special-reports/book-debits?aged=below', {
    answers: [answered(getBookDebits, { data: { rows: [] } })],
  });
  const days = screen.getByLabelText('No. of days');
  // Counts different questions, as repeated ones may be sent at any time.
  const questions = () => new Set(sent(getBookDebits).map(({ query }) => JSON.stringify(query))).size;
  await expect.poll(questions).toBe(1);
  await userEvent.click(days);
  // The typed digits take the place of the default 90 and do not join it, as the address shows
  // after Enter.
  await userEvent.keyboard('45');
  expect(questions()).toBe(1);
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('button', { name: 'Below to 45 days' })).toBeVisible();
  // The number of days is part of the question, so 45 in place of 90 asks the engine a second
  // time.
  await expect.poll(questions).toBe(2);
  expect(path()).toContain('days=45');

  await userEvent.click(days);
  // Neither the size nor the fraction is allowed: 1500.5 is brought down to 999.
  await userEvent.keyboard('1500.5{Enter}');
  await expect.element(days).toHaveValue(999);
  // Enter moves on to the next field even though the value was corrected.
  await expect.element(screen.getByLabelText('Balances')).toHaveFocus();
});

test('Enter passes a field that the number before it switches off', async () => {
  const { screen } = await openApp('/reports/special-reports/creditors-debtors-statement', {
    answers: [answered(getCreditorsDebtors, { data: [] })],
  });
  await userEvent.click(screen.getByLabelText('Balance >='));
  await userEvent.keyboard('500{Enter}');
  // A least balance makes the largest one meaningless, since the least one wins where both are
  // given.
  await expect.element(screen.getByLabelText('Balance <=')).toBeDisabled();
  // Focus must skip the disabled field; resting on it would leave the keyboard stuck.
  await expect.element(screen.getByLabelText('Find')).toHaveFocus();
});

test('two parties of one trade name are told apart, also under their area', async () => {
  // The name already holds the city, and the city also serves as id and group. The two rows thus
  // differ in all three but share the trade name.
  const balaji = (city: string) => ({
    ...{ account_id: city, account_name: `Balaji Traders, ${city}`, phone: '' },
    ...{ account_type: 'Customer', account_group: '', group_name: city, opening: 0, closing: 5 },
    ...{ debits: 5, credits: 0 },
  });
  // The same rows answer both statements, one listing by account group and one by category.
  const rows = [balaji('Guntur'), balaji('Vuyyuru')];
  const { screen, router } = await openApp('/reports/special-reports/outstanding-account-group', {
    answers: [
      answered(getGroupOutstanding, { data: { rows } }),
      answered(getCategoryOutstanding, { data: { rows } }),
    ],
  });
  await expect.element(screen.getByText('Balaji Traders, Guntur')).toBeVisible();
  // Moves within the running app, so the second statement is reached without opening it afresh.
  await router.navigate({ to: '/reports/special-reports/outstanding-category' });
  await expect.element(screen.getByText('Balaji Traders, Vuyyuru')).toBeVisible();
});
