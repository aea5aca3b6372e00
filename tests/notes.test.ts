/*
 * Types credit notes, an expense and an other sale on the built pages, and checks them by the
 * trial balance. yearBalances turns that report into signed amounts by account name and drops
 * zeros, so an exact comparison also shows that no further account moved. Each test opens a shop,
 * a page and a typist of its own. Within the first test the notes build on one another: the
 * figures of the first stay in every later expectation.
 */
import type { TrialBalanceEntry } from '@zarvo/native-contract/books/reports/financial/trial-balance';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { expect, test } from 'vitest';
import type { RunningEngine } from '../engine/testing/launch-engine';
import { blankAddress } from '../pages/masters/account-addresses';
import { blankAccount } from '../pages/masters/account-entry/account-patch';
import { openPages } from './open-pages';
import { Shop } from './shop';
import { showsTyped, Typist } from './typing';

const NEW_NOTE = `${PAGE_ORIGIN}/transactions/notes/new`;

/** What every account holds at the end of the year, by its name: credit below zero. */
async function yearBalances(engine: RunningEngine): Promise<Record<string, number>> {
  const period = 'start_date=2026-04-01&end_date=2027-03-31';
  const trial = await engine.call('GET', `/api/zarvo/financial-reports/trial-balance?${period}`);
  const entries: TrialBalanceEntry[] = trial.body.data.entries;
  // A balance of 118 marked as credit becomes -118. The names are the keys, so of two accounts
  // with the same name only the last would stay.
  return Object.fromEntries(
    entries
      .filter(({ closing_balance }) => closing_balance !== 0)
      .map(({ account_name, closing_balance: amount, closing_balance_is_credit }) => [
        account_name,
        closing_balance_is_credit ? -amount : amount,
      ]),
  );
}

/** A shop with a page on which notes are typed. */
async function openShop() {
  const shop = await Shop.open();
  const page = await (await openPages(shop.engine)).newPage();
  const typist = new Typist(page);
  const open = async (address: string, book: string) => {
    await page.goto(address);
    await typist.arrivesAt('Note type');
    // Looks at the chosen option, not merely at one on offer, so typing starts only when the
    // expected book is set. Options of a closed list are not visible, hence attached.
    const chosen = page.getByLabel('Note type').locator('option:checked', { hasText: book });
    await chosen.waitFor({ state: 'attached' });
  };
  return { shop, page, typist, open, balances: () => yearBalances(shop.engine) };
}

test('a credit note takes back the tax of the party’s state; changed or deleted, it leaves no old figure', async () => {
  const { shop, page, typist, open, balances } = await openShop();
  const { keyboard } = page;
  const accounts = await shop.records('account_types');
  // This party is of another state than Ravi, so the note to it below takes IGST instead of CGST
  // and SGST.
  const elsewhere = { ...blankAddress, place: 'Kodad', state: 'Telangana', state_code: '36' };
  await shop.write('accounts', {
    ...{ ...blankAccount, legal_name: 'Sai Traders', city: 'Kodad', addresses: [elsewhere] },
    account_type: accounts.find(({ name }) => name === 'Customer')?.id,
  });

  // A total with GST stays to the paisa, whatever text is typed on its line later.
  await open(`${NEW_NOTE}?type=CNI`, 'Credit notes issued');
  await typist.fill([
    ['Issued to', 'ravi'],
    ['Description, line 1', 'Cash rebate'],
    ['HSN, line 1', '3808'],
    ['GST %, line 1', '5'],
    ['Total, line 1', '103.89'],
  ]);
  await showsTyped(page.getByLabel('Total, line 1'), '103.89');
  await page.getByLabel('Orig. bill, line 1').focus();
  await keyboard.type('p-1');
  await keyboard.press('F3');
  await page.getByText('Credit note CNI-1 saved').waitFor();
  // Minus is credit: Ravi owes 103.89 less, and the output tax is taken back as a debit. Without
  // its 5% the total is about 98.94, and half the tax is 2.47. The expense holds what is left,
  // 103.89 - 2 × 2.47 = 98.95, so that the balances add up to zero.
  const rebate = { 'Ravi Kumar, Guntur': -103.89, 'Output CGST': 2.47, 'Output SGST': 2.47 };
  expect(await balances()).toEqual({ ...rebate, 'Other Expenses': 98.95 });

  // The next note begins at once; its party is of another state.
  await typist.arrivesAt('Note type');
  await typist.fill([
    ['Issued to', 'sai'],
    ['Description, line 1', 'Rate difference'],
    ['HSN, line 1', '3808'],
    ['IGST %, line 1', '18'],
    ['Total, line 1', '118'],
  ]);
  await keyboard.press('F3');
  await page.getByText('Credit note CNI-2 saved').waitFor();
  // 118 at 18% is 100 and 18 of tax. The expense account holds both notes: 98.95 + 100 = 198.95.
  const difference = { 'Sai Traders, Kodad': -118, 'Output IGST': 18, 'Other Expenses': 198.95 };
  expect(await balances()).toEqual({ ...rebate, ...difference });

  await page.goto(`${PAGE_ORIGIN}/transactions/invoices?invoice_types=CNI`);
  await page.getByRole('row', { name: 'Sai Traders' }).click();
  await page.getByRole('grid').focus();
  await keyboard.press('Enter');
  await page.getByRole('heading', { name: 'CNI-2' }).waitFor();
  await keyboard.press('F4');
  await typist.arrivesAt('Edit credit note issued CNI-2');
  await page.getByLabel('Total, line 1').focus();
  await keyboard.type('236');
  await keyboard.press('F3');
  await page.getByText('Credit note CNI-2 updated').waitFor();
  // The doubled total gives 200 and 36 of tax. Nothing of the old 100 may stay: 98.95 + 200 =
  // 298.95.
  const changed = { 'Sai Traders, Kodad': -236, 'Output IGST': 36, 'Other Expenses': 298.95 };
  expect(await balances()).toEqual({ ...rebate, ...changed });

  await page.getByRole('heading', { name: /^Credit note issued CNI-2/i }).waitFor();
  await keyboard.press('Control+Delete');
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  // The click can return before the note is deleted, so the balances are read until the account is
  // gone. It goes altogether, not to 0, because yearBalances leaves out zeros.
  await expect.poll(balances).not.toHaveProperty('Output IGST');
  expect(await balances()).toEqual({ ...rebate, 'Other Expenses': 98.95 });
});

test('an expense brings its input GST, an other sale its output GST, and neither moves stock', async () => {
  const { shop, page, typist, open, balances } = await openShop();
  await open(`${PAGE_ORIGIN}/transactions/other-purchases/new`, 'Other purchases');
  await typist.fill([
    ['Supp. bill no.', 'E/12'],
    ['Supplier', 'vindhya'],
    ['Expense, line 1', 'Electricity'],
    ['GST %, line 1', '18'],
    ['Before GST, line 1', '1000'],
  ]);
  await page.keyboard.press('F3');
  await page.getByText('Other purchase OPN-1 saved').waitFor();

  await open(`${NEW_NOTE}?type=OSL`, 'Other sales');
  await typist.fill([
    ['Customer', 'ravi'],
    ['Description, line 1', 'Old scales'],
    ['HSN, line 1', '8423'],
    ['GST %, line 1', '18'],
    ['Before GST, line 1', '500'],
  ]);
  await page.keyboard.press('F3');
  await page.getByText('Other sale OSL-1 saved').waitFor();
  // Each document balances by itself. The expense: 1000 + 90 + 90 = 1180 owed to the supplier. The
  // sale: 500 + 45 + 45 = 590 owed by Ravi, with sales and output tax as credits.
  expect(await balances()).toEqual({
    ...{ 'Vindhya Chemicals, Guntur': -1180, 'Other Expenses': 1000, 'Input CGST': 90, 'Input SGST': 90 },
    ...{ 'Ravi Kumar, Guntur': 590, Sales: -500, 'Output CGST': -45, 'Output SGST': -45 },
  });
  expect(await shop.state()).toMatchObject({ stock: 0, difference: 0 });
});
