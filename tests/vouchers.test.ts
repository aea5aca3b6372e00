/*
 * Enters, corrects, prints and deletes vouchers through the pages as a user at the keyboard would,
 * and checks the balances in the engine behind them. Each test opens its own shop, whose `state()`
 * gives signed balances: money received from a party lowers its figure, money paid to it raises
 * it. Steps build on the ones before them, so voucher numbers and amounts depend on their order.
 */
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { openPages } from './open-pages';
import { Shop } from './shop';
import { currentRow, openFromMenu, Typist } from './typing';

const PATIENCE = { timeout: 30_000 };
const ACCOUNTING = '/transactions/accounting';

/** A shop with its pages, which keep the addresses of what they print. */
async function openShop() {
  const shop = await Shop.open();
  const page = await (await openPages(shop.engine)).newPage();
  const printed: string[] = [];
  // The script below runs inside the page and can't reach `printed`, so the address crosses over
  // through this function. Both must be set before the first address is loaded, as an init script
  // runs when a document is created.
  await page.exposeFunction('printed', (url: string) => printed.push(url));
  await page.addInitScript(() => {
    const host = Reflect.get(window, 'zarvo');
    host.print = async ({ url }: { url: string }) => Reflect.get(window, 'printed')(url);
  });
  // Waits for a print, then takes the newest address off the list, so a second call doesn't return
  // the same slip again. The request comes from the test and not from the page, so it brings the
  // engine's secret itself.
  const slip = async () => {
    await expect.poll(() => printed.length, PATIENCE).toBeGreaterThan(0);
    const headers = { 'x-zarvo-runtime-secret': shop.engine.secret };
    return (await fetch(printed.pop() ?? '', { headers })).text();
  };
  return { shop, page, typist: new Typist(page), keyboard: page.keyboard, slip };
}

/** As a link does; only the first address loads the pages. */
async function goTo(page: Page, address: string): Promise<void> {
  // A new page is still at `about:blank` and has to load. Later moves keep the document, and with
  // it whatever the pages hold in memory.
  if (page.url().startsWith(PAGE_ORIGIN)) {
    await page.evaluate(to => history.pushState({}, '', to), address);
  } else await page.goto(PAGE_ORIGIN + address);
}

/** What the till holds by the pad of payments and receipts, which first shows what it last knew. */
async function expectCashOnPad(page: Page, balance: string): Promise<void> {
  await goTo(page, ACCOUNTING);
  const cash = page.getByRole('row', { name: /^Cash .*₹/ });
  // The text of a table row has tabs between its cells, so the last piece is the balance.
  await expect.poll(async () => (await cash.innerText()).split('\t').at(-1), PATIENCE).toBe(balance);
}

/** Opens the newest voucher of a kind from the register, by keys. */
async function openNewest(page: Page, types: string, number: string): Promise<void> {
  await goTo(page, `${ACCOUNTING}/vouchers?voucher_type=${types}`);
  await page.getByRole('row', { name: number }).waitFor();
  const current = async () => {
    // The screen may still be about to set its own focus.
    await page.getByRole('grid').focus();
    return currentRow(page);
  };
  // The list first shows what it last knew, such as the voucher that was deleted just now.
  await expect.poll(current, PATIENCE).toContain(number);
  await page.keyboard.press('Enter');
  await page.getByRole('heading', { name: number, level: 1 }).waitFor();
}

async function deleteOpened(page: Page, number: string): Promise<void> {
  await page.keyboard.press('Control+Delete');
  // More than one button may have this name; the last in the document is the one pressed, by key
  // and not by mouse.
  await page.getByRole('button', { name: 'Delete', exact: true }).last().press('Enter');
  await page.getByText(`${number} deleted`).waitFor();
}

test('money comes and goes by keys alone, and the books are as before once it is all deleted', async () => {
  const { shop, page, typist, keyboard, slip } = await openShop();
  await shop.addAccount('Scheme Discount', 'Expense');
  const before = await shop.state();

  await goTo(page, `${ACCOUNTING}/new`);
  await page.getByText('No. R-1').waitFor();
  await typist.fill([
    ['Received from, row 1', 'ravi'],
    ['Narration, row 1', 'UTR 778'],
    ['Received, row 1', '500.10'],
    ['Received from, row 2', 'vindhya'],
    ['Received, row 2', '200'],
    ['Received from, row 3', 'ravi'],
    ['Received, row 3', '99.90'],
  ]);
  // Rows 1 and 3 are the same party: 500.10 + 99.90 = 600.00. The 200 of row 2 belongs to another.
  await page.getByText('After this entry ₹600.00 Cr').waitFor();
  await keyboard.press('F10');
  await page.getByText('3 receipts R-1, R-2, R-3 saved').waitFor();
  expect(await slip()).toMatch(/R-1[\s\S]*500\.10[\s\S]*R-2[\s\S]*R-3/);
  expect(await shop.state()).toMatchObject({ customer: -600, supplier: -200, difference: 0 });
  // All three receipts are in cash: 600 + 200 = 800. The payment of 300 below leaves 500.
  await expectCashOnPad(page, '₹800.00 Dr');

  await goTo(page, `${ACCOUNTING}/new?type=payment`);
  await page.getByText('No. PV-1').waitFor();
  await typist.fill([
    ['Paid to, row 1', 'vindhya'],
    ['Paid, row 1', '300'],
  ]);
  await keyboard.press('F3');
  await page.getByText('Payment PV-1 saved').waitFor();
  await expectCashOnPad(page, '₹500.00 Dr');

  await goTo(page, `${ACCOUNTING}/new?type=journal`);
  await page.getByText('No. J-1').waitFor();
  await typist.fill([
    ['Account, row 1', 'ravi'],
    ['Narration, row 1', 'Set off'],
    ['Debit, row 1', '100.10'],
    ['Account, row 2', 'vindhya'],
    ['Credit, row 2', '100'],
  ]);
  // 100.10 against 100 is out by 0.10, so nothing is saved and the focus goes to the amount to
  // correct. The 100 typed next replaces it.
  await keyboard.press('F3');
  await page.getByText('Balance the debit and credit amounts before saving.').waitFor();
  await typist.arrivesAt('Debit, row 1');
  await keyboard.type('100');
  await keyboard.press('F3');
  await page.getByText('Journal entry J-1 saved').waitFor();
  // The customer goes from -600 to -500 by the debit of 100. The supplier went from -200 to 100 by
  // the payment of 300, and the credit of 100 brings it to 0.
  expect(await shop.state()).toMatchObject({ customer: -500, supplier: 0, difference: 0 });

  await goTo(page, `${ACCOUNTING}/new?type=note&note=CNI`);
  await page.getByText('No. J-2').waitFor();
  await typist.fill([
    ['Party', 'ravi'],
    ['Note account', 'discount'],
    ['Note amount', '50'],
    ['Particulars line 1', 'Scheme of December'],
  ]);
  await keyboard.press('F10');
  await page.getByText('Credit note issued J-2 saved').waitFor();
  expect(await slip()).toMatch(/Scheme of December/);
  // The next one is offered the account of this one.
  const noteAccount = page.getByRole('combobox', { name: 'Note account' });
  await expect.poll(() => noteAccount.inputValue(), PATIENCE).toMatch('Scheme Discount');
  // The note credits the customer with 50 more: -500 - 50 = -550.
  expect(await shop.state()).toMatchObject({ customer: -550, difference: 0 });

  await openNewest(page, 'BP,CP', 'PV-1');
  await keyboard.press('F4');
  await typist.arrivesAt('Paid to, row 1');
  await page.getByLabel('Paid, row 1').focus();
  await keyboard.type('350');
  await keyboard.press('F3');
  await page.getByText('Payment PV-1 updated').waitFor();
  // The payment now counts as 350 in place of 300: 800 - 350 = 450.
  await expectCashOnPad(page, '₹450.00 Dr');

  // Receipts go from the highest number down, because `openNewest` reaches just the row the
  // register starts on.
  for (const [kinds, number] of [
    ['BR,CR', 'R-3'],
    ['BR,CR', 'R-2'],
    ['BR,CR', 'R-1'],
    ['BP,CP', 'PV-1'],
    ['CNI,CNR', 'J-2'],
    ['JV', 'J-1'],
  ] as const) {
    await openNewest(page, kinds, number);
    await deleteOpened(page, number);
  }
  // The discount account was added before `before` was taken, so it belongs to both sides of the
  // comparison.
  expect(await shop.state()).toEqual(before);
});

test('an unfinished entry goes on from Drafts, and whoever looks at a voucher comes back to its row', async () => {
  const { shop, page, typist, keyboard } = await openShop();
  await goTo(page, `${ACCOUNTING}/new?type=payment`);
  await page.getByText('No. PV-1').waitFor();
  // Row 2 is left without an amount and nothing is saved; the draft has to bring back both rows
  // and the field where typing stopped.
  await typist.fill([
    ['Paid to, row 1', 'vindhya'],
    ['Narration, row 1', 'On account'],
    ['Paid, row 1', '300'],
    ['Paid to, row 2', 'ravi'],
    ['Narration, row 2', 'Bus fare'],
  ]);
  await openFromMenu({ screen: page, tab: page }, '1z');
  // The draft is named after its first party and counts the others: two rows give `+ 1 more`.
  await page.getByRole('row', { name: /New payment.*Vindhya Chemicals, Guntur \+ 1 more/ }).waitFor();
  await page.getByRole('grid').focus();
  await keyboard.press('Enter');
  await expect
    .poll(() => page.getByRole('combobox', { name: 'Paid to, row 2' }).inputValue(), PATIENCE)
    .toBe('Ravi Kumar, Guntur');
  await typist.arrivesAt('Narration, row 2');
  await page.getByLabel('Paid, row 2').focus();
  await keyboard.type('20');
  await keyboard.press('F3');
  await page.getByText('2 payments PV-1, PV-2 saved').waitFor();
  expect(await shop.state()).toMatchObject({ supplier: 300, customer: 20 });

  await openNewest(page, 'BP,CP', 'PV-2');
  // The last part of the address is the voucher's id, used below to ask the engine for its entries
  // and to recognise the way back.
  const [id = ''] = page.url().split('/').slice(-1);
  const { body } = await shop.engine.call('GET', `/api/zarvo/accounting-vouchers/${id}`);
  await keyboard.press('Escape');
  await page
    .getByRole('row', { name: 'PV-2', selected: true })
    .or(page.locator('[aria-current=true]'))
    .waitFor();
  expect(page.url()).toContain(`at=${id}`);
  // An address with the id of a single entry must end at the voucher that holds it, under the
  // voucher's own id.
  await goTo(page, `${ACCOUNTING}/vouchers/entry/${body.entries[1].id}`);
  await page.getByRole('heading', { name: 'Payment PV-2' }).waitFor();
  expect(page.url()).toBe(`${PAGE_ORIGIN}${ACCOUNTING}/vouchers/${id}`);
});
