/*
 * Types bills into the real pages and compares the books with sums worked out by hand. In the
 * first test each bill builds on those before it, so their order can't change: the returns look
 * for the earlier purchase and sale, and the last step alters that sale. The second test saves
 * four sales in a row without waiting in between. Both begin with a shop of their own, and
 * shop.state() tells after the saves what stock and accounts have become.
 */
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { expect, test } from 'vitest';
import { openPages } from './open-pages';
import { Shop } from './shop';
import { showsTyped, Typist } from './typing';

const PATIENCE = { timeout: 30_000 };
const NEW_SALE = `${PAGE_ORIGIN}/transactions/invoice-outward/new`;
const NEW_PURCHASE = `${PAGE_ORIGIN}/transactions/invoice-inward/new`;

test('a purchase, a sale and the returns of both are typed by keys, and the books agree each time', async () => {
  const shop = await Shop.open();
  const context = await openPages(shop.engine);
  const page = await context.newPage();
  const printed: string[] = [];
  // The page's own print function is replaced by one that hands the address to this list. Both
  // steps must come before the first page is loaded, since an init script doesn't touch a document
  // that already stands.
  await page.exposeFunction('printed', (url: string) => printed.push(url));
  await page.addInitScript(() => {
    const host = Reflect.get(window, 'zarvo');
    host.print = async ({ url }: { url: string }) => Reflect.get(window, 'printed')(url);
  });
  const typist = new Typist(page);
  const { keyboard } = page;
  const open = async (address: string, type: string) => {
    await page.goto(address);
    await typist.arrivesAt('bill-type');
    // The types arrive after the field does. Keys typed on a select find an option only if it is
    // there already.
    await page.locator('#bill-type option', { hasText: type }).waitFor({ state: 'attached' });
    await keyboard.type(type);
  };

  await open(NEW_PURCHASE, 'Pesticides purchase');
  await typist.fill([
    ['bill-number', 'VC/7'],
    ['bill-party', 'vindhya'],
    ['Item, line 1', 'neem'],
    ['Units, line 1', '100'],
    ['Batch, line 1', 'b1'],
  ]);
  await keyboard.press('F3');
  await page.getByText('Purchase bill PP-1 saved').waitFor();
  // The 100 units cost 90 each, and what the shop owes a supplier counts as negative.
  expect(await shop.state()).toEqual({ stock: 100, customer: 0, supplier: -9000, difference: 0 });

  await open(NEW_SALE, 'Pesticides sale');
  await typist.fill([
    ['bill-payment', 'Credit'],
    ['bill-party', 'ravi'],
    ['Item, line 1', 'ng1'],
    ['Units, line 1', '10'],
  ]);
  await keyboard.press('F10');
  await page.getByText('Sale bill P-1 saved').waitFor();
  // Ten units leave the stock and the customer owes 1180, which is 118 for each with tax.
  expect(await shop.state()).toEqual({ stock: 90, customer: 1180, supplier: -9000, difference: 0 });
  // The sheet may be asked for after the message has come, so the list is polled. The purchase,
  // saved with F3, added nothing to it.
  await expect.poll(() => printed, PATIENCE).toHaveLength(1);
  // This request comes from the test and not from the page, so it has to bring the engine's header
  // itself.
  const sheet = await fetch(printed[0] ?? '', { headers: { 'x-zarvo-runtime-secret': shop.engine.secret } });
  expect(await sheet.text()).toMatch(/P-1[\s\S]*Ravi Kumar[\s\S]*1,180\.00/);
  // A new bill has begun, and only what is typed on it goes there.
  await typist.arrivesAt('bill-type');

  await open(NEW_PURCHASE, 'Pesticides sales return');
  await typist.fill([
    ['bill-number', 'R1'],
    ['bill-payment', 'Credit'],
    ['bill-party', 'ravi'],
    ['Item, line 1', 'ng1'],
    ['Units, line 1', '2'],
  ]);
  // Waits until the return has found its sale; saved earlier, it might go in without it. Two units
  // then bring the stock to 92 and take 236 off the 1180.
  await page.getByText('Original bill P-1 · sold 10 · left 10').waitFor();
  await keyboard.press('F3');
  await page.getByText('Return no. R1 · Ravi Kumar, Guntur').waitFor();
  expect(await shop.state()).toEqual({ stock: 92, customer: 944, supplier: -9000, difference: 0 });

  // That it is a return, and no sale, is noticed late: the goods still go back at what they cost.
  await open(NEW_SALE, 'Pesticides sale');
  await typist.fill([
    ['bill-payment', 'Credit'],
    ['bill-party', 'vindhya'],
    ['Item, line 1', 'ng1'],
    ['Units, line 1', '5'],
  ]);
  // The units must have been taken in before the type changes, as the test is about a bill that
  // already has its line.
  await showsTyped(page.getByLabel('Units, line 1'), '5');
  await page.locator('#bill-type').focus();
  await keyboard.type('Pesticides purchase return');
  await showsTyped(page.locator('#bill-type'), 'Pesticides purchase return');
  await page.getByLabel('Units, line 1').focus();
  await page.getByText('Original bill VC/7 · bought 100 · left 100').waitFor();
  await keyboard.press('F3');
  await page.getByText('Purchase return PPR-1 saved').waitFor();
  // Five units go back at their cost of 90, so the debt falls by 450 to 8550. At a sale price the
  // sum would differ.
  expect(await shop.state()).toEqual({ stock: 87, customer: 944, supplier: -8550, difference: 0 });

  // The sale is found in the register and changed.
  await page.goto(`${PAGE_ORIGIN}/transactions/invoices?invoice_types=SIN`);
  await page.getByRole('row', { name: 'P-1' }).waitFor();
  await page.getByRole('grid').focus();
  await keyboard.press('Enter');
  await page.getByRole('heading', { name: 'P-1' }).waitFor();
  await keyboard.press('F4');
  await typist.arrivesAt('Item, line 2');
  await page.getByLabel('Units, line 1').focus();
  // Two units more than the 10 sold: the stock falls from 87 to 85, and the customer owes 236 more
  // than 944.
  await keyboard.type('12');
  // The books take the change, and their answer gets lost.
  await page.route(
    /finishes_draft/,
    async route => {
      // The request does reach the engine, and then the page is refused the answer. This happens
      // once, so the second F3 gets through, and the bill must end as changed a single time.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  await keyboard.press('F3');
  await page.getByText("Zarvo doesn't answer.").waitFor();
  await keyboard.press('F3');
  await page.getByText('Sale bill P-1 updated').waitFor();
  expect(await shop.state()).toEqual({ stock: 85, customer: 1180, supplier: -8550, difference: 0 });
  expect(page.url()).toMatch(/\/transactions\/invoices\/\w{15}$/);
});

test('bills typed without a pause, at twenty keys a second, are all in the books', async () => {
  const shop = await Shop.open();
  const page = await (await openPages(shop.engine)).newPage();
  const typist = new Typist(page);
  await page.goto(NEW_SALE);
  await typist.arrivesAt('bill-type');
  await page.locator('#bill-type option', { hasText: 'Pesticides sale' }).waitFor({ state: 'attached' });
  // Fifty milliseconds for a key make twenty keys a second.
  const pace = { delay: 50 };
  const { keyboard } = page;
  // Nothing here waits for a save to end. The type of the next bill is typed right after F3, and a
  // key lost or put on the wrong bill would change the number of bills or the units.
  for (const units of ['1', '2', '3', '4']) {
    await keyboard.type('pesticides sale', pace);
    await keyboard.press('F9', pace);
    await keyboard.type('ng1', pace);
    await keyboard.press('Enter', pace);
    await keyboard.type(units, pace);
    await keyboard.press('F3', pace);
  }
  await page.getByText('Sale bill P-4 saved').waitFor();
  // Nothing was bought in this shop, so 1, 2, 3 and 4 units sold leave the stock at minus 10.
  expect(await shop.state()).toMatchObject({ stock: -10 });
});
