/*
 * Drives the built pages by keyboard against a shop's engine, to show that lists of sold lines
 * lead back to the bill behind them. openShop saves one credit sale and hands out the page with
 * helpers that type a bill or go into a list. The first test then buys a batch, opens the sale
 * from two lists and fills the batch in; the second sets an agreed price and turns it into a
 * credit note.
 */
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { expect, test } from 'vitest';
import { openPages } from './open-pages';
import { Shop } from './shop';
import { currentRow, Typist } from './typing';

/** A shop that sold Ravi ten litres, and somebody who reads its lists. */
async function openShop() {
  const shop = await Shop.open();
  const page = await (await openPages(shop.engine)).newPage();
  const { keyboard } = page;
  const typist = new Typist(page);
  const type = async (way: 'inward' | 'outward', bill: string, texts: [string, string][]) => {
    await page.goto(`${PAGE_ORIGIN}/transactions/invoice-${way}/new`);
    await typist.arrivesAt('bill-type');
    // Typing picks an option by its text, which works only once the option is there. An option in
    // a closed list is not visible, hence the state attached.
    await page.locator('#bill-type option', { hasText: bill }).waitFor({ state: 'attached' });
    await keyboard.type(bill);
    await typist.fill(texts);
    await keyboard.press('F3');
  };
  await type('outward', 'Pesticides sale', [
    ['bill-payment', 'Credit'],
    ['bill-party', 'ravi'],
    ['Item, line 1', 'ng1'],
    ['Units, line 1', '10'],
  ]);
  await page.getByText('Sale bill P-1 saved').waitFor();
  return {
    ...{ shop, page, typist, type },
    /** Opens a list and goes into it. */
    async open(address: string): Promise<void> {
      await page.goto(PAGE_ORIGIN + address);
      // The list is busy until its rows are in. Without the wait for focus below, the caller's
      // next key could go somewhere else on the page.
      await page.locator('[role$=grid][aria-busy=false]').waitFor();
      await keyboard.press('Control+ArrowDown');
      await page.locator('[role$=grid]:focus').waitFor();
    },
  };
}

test('one key leads from a sold line to its bill, and Back to the line, with the batch that it lacked', async () => {
  const { page, typist, open, type } = await openShop();
  const { keyboard } = page;
  const heading = (name: string) => page.getByRole('heading', { name, exact: true }).waitFor();
  // The purchase comes after the sale, so batch B1 was not there when P-1 was typed. That leaves
  // the sold line without a batch, and the sale-batches list shows it further down.
  await type('inward', 'Pesticides purchase', [
    ['bill-number', 'VC/7'],
    ['bill-party', 'vindhya'],
    ['Item, line 1', 'neem'],
    ['Units, line 1', '100'],
    ['Batch, line 1', 'b1'],
  ]);
  await page.getByText('Purchase bill PP-1 saved').waitFor();

  await open('/reports/stock-reports/sales-statement?summary=false');
  await keyboard.press('ArrowDown');
  await keyboard.press('Enter');
  await heading('Sale P-1');
  await keyboard.press('Escape');
  await expect.poll(() => currentRow(page)).toContain('Ravi Kumar');

  await open('/settings/sale-batches');
  await page.getByText('1 of items that keep batches').waitFor();
  await keyboard.press('Enter');
  await typist.arrivesAt('Item, line 2');
  await page.getByLabel('Batch, line 1').focus();
  await keyboard.type('b1');
  await page.getByRole('option', { name: 'B1' }).waitFor();
  await keyboard.press('Enter');
  await keyboard.press('F3');
  await page.getByText('Sale bill P-1 updated').waitFor();
  await heading('Sale P-1');
  await keyboard.press('Escape');
  // The row's text joins its cells without a space: the item Neem Gold 1ltr, then the batch B1.
  await expect.poll(() => currentRow(page)).toContain('Neem Gold 1ltrB1');
});

test('an agreed price becomes a credit note, and the customer owes so much less', async () => {
  const { shop, page, typist, open } = await openShop();
  const { keyboard } = page;
  const accounts: Account[] = (await shop.engine.call('GET', '/api/zarvo/accounts')).body;
  const ravi = accounts.find(({ legal_name }) => legal_name === 'Ravi Kumar');
  await open(`/reports/special-reports/rate-difference?party=${ravi?.id}`);
  await keyboard.press('F4');
  await typist.arrivesAt('Act.Price');
  await keyboard.type('100');
  await keyboard.press('Enter');
  await page.getByText('1 price not saved').waitFor();
  await keyboard.press('F3');
  await page.getByText('1 actual price saved.').waitFor();
  await keyboard.press('F2');
  await page.getByText('1 marked').waitFor();
  await keyboard.press('F9');
  await page.getByRole('heading', { name: 'New credit note issued' }).waitFor();
  await typist.arrivesAt('Note type');
  await keyboard.press('F3');
  await page.getByText('Credit note CNI-1 saved').waitFor();
  // Ten units at the agreed 100 make 1000, which Ravi still owes. The note corrects money alone:
  // stock stays at -10, since this shop sold ten and bought none.
  expect(await shop.state()).toMatchObject({ customer: 1000, stock: -10, difference: 0 });
});
