/*
 * Opens the app on the consolidated ledger and works the setup panel as a user does, with the
 * calls to the books answered from arrays. Creating pushes to these arrays and listing reads them
 * again, so an addition shows up on the screen. The first test goes from empty lists to a linked
 * account; the second changes the arrays behind an open form to see what a save sends.
 */
import {
  type CompanyDatabase,
  createCompanyDatabase,
  listCompanyBooks,
  listCompanyDatabases,
  listDatabaseAccounts,
  updateCompanyDatabase,
} from '@zarvo/native-contract/books/linked-companies/company-databases';
import {
  type ConsolidatedAccount,
  createConsolidatedAccount,
  listConsolidatedAccounts,
  updateConsolidatedAccount,
} from '@zarvo/native-contract/books/linked-companies/consolidated-accounts';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

const YEAR = { start_date: '2026-04-01', end_date: '2027-03-31', error: '' };
const FLAGS = { here: false, backup: false, copy: false };
const BOOKS = [
  { path: 'shop/y1', company_name: 'Lakshmi', ...YEAR, ...FLAGS, here: true },
  { path: 'branch/y1', company_name: 'Balaji', ...YEAR, ...FLAGS },
];

/** The lists of the setup, which keep what is added to them. */
async function openSetup(databases: CompanyDatabase[] = [], accounts: ConsolidatedAccount[] = []) {
  // The lists that change are answered by functions, which look at the arrays on every call. The
  // updates answer without changing anything, so a test of them has to look at what was sent.
  const open = await openApp('/reports/financial-reports/consolidated-ledger', {
    answers: [
      answered(listCompanyBooks, { data: BOOKS }),
      answered(listDatabaseAccounts, { data: [{ id: 'ravi', name: 'Ravi', type: 'Customer' }] }),
      answered(listCompanyDatabases, () => ({ data: databases })),
      answered(createCompanyDatabase, ({ body }) => {
        // The id is fixed, so a test can add one database at most; a second would have the same
        // id. The same holds for the accounts.
        databases.push({ id: 'n0', ...YEAR, ...body });
        return { data: 'n0' };
      }),
      answered(updateCompanyDatabase, undefined),
      answered(updateConsolidatedAccount, undefined),
      answered(listConsolidatedAccounts, () => ({ data: accounts })),
      answered(createConsolidatedAccount, ({ body }) => {
        accounts.push({ id: 'n0', ...body });
        return { data: 'n0' };
      }),
    ],
  });
  // These are the very arrays that the answers use, so a test can check in them what was added.
  return { ...open, linked: { databases, accounts } };
}

test('without a linked account the setup is open: books are linked, then an account in them', async () => {
  const { screen, linked } = await openSetup();
  const databases = screen.getByRole('form', { name: 'Company database' });
  await userEvent.selectOptions(databases.getByLabelText('Books'), 'shop/y1');
  // The business was empty and is filled from the company name of the chosen books.
  await expect.element(databases.getByLabelText('Business')).toHaveValue('Lakshmi');
  // Another choice leaves the business that stands there.
  await userEvent.selectOptions(databases.getByLabelText('Books'), 'branch/y1');
  await expect.element(databases.getByLabelText('Business')).toHaveValue('Lakshmi');
  await userEvent.fill(databases.getByLabelText('Label'), 'Branch 26-27');
  await userEvent.click(databases.getByRole('button', { name: 'Add database' }));
  await expect.element(screen.getByRole('button', { name: 'Edit Branch 26-27' })).toBeVisible();
  // The path follows the last choice while the business is still that of the first.
  expect(linked.databases).toMatchObject([{ path: 'branch/y1', entity: 'Lakshmi' }]);
  // The form is ready for the next database, with the focus back on its first field.
  await expect.element(databases.getByLabelText('Books')).toHaveFocus();

  const accounts = screen.getByRole('form', { name: 'Linked account' });
  const add = accounts.getByRole('button', { name: 'Add linked account' });
  await userEvent.fill(accounts.getByLabelText('Name'), 'Ravi of both');
  // A name alone isn't enough: at least one database must be ticked.
  await expect.element(add).toBeDisabled();
  // Enter goes from the name to the checkbox, the space ticks it, and the second Enter goes on to
  // the account field that the tick has brought.
  await userEvent.keyboard('{Enter} {Enter}');
  await expect.element(accounts.getByRole('combobox', { name: 'Account in Branch 26-27' })).toHaveFocus();
  await userEvent.keyboard('rav');
  await expect.element(screen.getByRole('option', { name: /Ravi/ })).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.element(add).toBeEnabled();
  // Checked while the panel has a database in its list and a filled form.
  expect(await accessibilityFaults('section[aria-label^=Company]')).toEqual([]);
  // The key saves the form that has the focus.
  await userEvent.keyboard('{F3}');
  await expect
    .poll(() => linked.accounts)
    .toMatchObject([
      { name: 'Ravi of both', members: [{ database_id: 'n0', account_id: 'ravi', not_created: false }] },
    ]);
  // The setup has gone by itself, and the keys are for the statement.
  await expect.element(screen.getByLabelText('A/c Name')).toHaveFocus();
  // With the panel gone the grid has its room back, here more than half the height of the window.
  const list = screen.getByRole('grid').element();
  await expect.poll(() => list.getBoundingClientRect().height).toBeGreaterThan(window.innerHeight / 2);
});

// Both halves follow one pattern: open the form, change the stored entry behind it, edit another
// field, save, and compare the body that was sent.
test('a save leaves what somebody else has changed since the form was opened', async () => {
  const database = { id: 'shop', label: 'Shop 26-27', path: 'shop/y1', entity: 'Lakshmi', ...YEAR };
  const link = (database_id: string, account_id: string) => ({ database_id, account_id, not_created: false });
  const linked = { id: 'ravi', name: 'Ravi', members: [link('shop', 'ravi')] };
  const branch = { ...database, id: 'branch', label: 'Branch' };
  const [databases, accounts] = [[database, branch], [linked]];
  const { screen, sent } = await openSetup(databases, accounts);
  // A linked account exists, so the panel doesn't open by itself as it does in the first test.
  await userEvent.click(screen.getByRole('button', { name: 'Setup', exact: true }));

  await userEvent.click(screen.getByRole('button', { name: 'Edit Shop 26-27' }));
  // Must come after the form was opened and before the save, or there would be no difference to
  // keep.
  databases[0] = { ...database, entity: 'Lakshmi Traders' };
  const form = screen.getByRole('form', { name: 'Company database' });
  await userEvent.fill(form.getByLabelText('Label'), 'Shop');
  await userEvent.keyboard('{F3}');
  await expect.poll(() => sent(updateCompanyDatabase)).toHaveLength(1);
  // The label is the user's, the business is the one stored meanwhile, and the path was changed by
  // nobody.
  expect(sent(updateCompanyDatabase)[0]?.body).toEqual({
    path: 'shop/y1',
    entity: 'Lakshmi Traders',
    label: 'Shop',
  });

  await userEvent.click(screen.getByRole('button', { name: 'Edit Ravi' }));
  // Somebody else links the second database while the form still holds only the first.
  accounts[0] = { ...linked, members: [link('shop', 'ravi'), link('branch', 'r2')] };
  await userEvent.fill(screen.getByRole('form', { name: 'Linked account' }).getByLabelText('Name'), 'Ravi K');
  await userEvent.keyboard('{F3}');
  await expect.poll(() => sent(updateConsolidatedAccount)).toHaveLength(1);
  // The new name goes out with both links, although the form never showed the second one.
  expect(sent(updateConsolidatedAccount)[0]?.body).toEqual({ name: 'Ravi K', members: accounts[0].members });
});
