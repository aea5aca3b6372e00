import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { expect, test } from 'vitest';
import { openPages } from './open-pages';
import { Shop } from './shop';
import { Typist } from './typing';

test('goods that came before their bill are counted once, also when the bill grows later', async () => {
  const shop = await Shop.open();
  const page = await (await openPages(shop.engine)).newPage();
  const typist = new Typist(page);
  const { keyboard } = page;
  const stock = async () => (await shop.state()).stock;
  const isAskedAbout = async (units: number) => {
    const question = page.getByText(`${units} Neem Gold 1ltr came with DC 1 and aren't linked.`);
    await question.waitFor();
    await typist.arrivesAt('Goods already received, line 1');
  };
  const linkRest = async () => {
    await keyboard.press('Enter');
    await typist.arrivesAt('Add recorded goods');
    await keyboard.press('Enter');
    await page.getByRole('option').first().waitFor();
    await keyboard.press('Enter');
  };

  await page.goto(`${PAGE_ORIGIN}/stock/goods-movements`);
  await page.getByRole('grid').waitFor();
  await keyboard.press('F9');
  await typist.arrivesAt('Product');
  await keyboard.type('ng1');
  await typist.fill([
    ['Qty', '20'],
    ['Party account', 'vindhya'],
    ['D.C. No', 'DC 1'],
  ]);
  await keyboard.press('F3');
  await expect.poll(stock).toBe(20);

  await page.goto(`${PAGE_ORIGIN}/transactions/invoice-inward/new`);
  await typist.arrivesAt('bill-type');
  await page.locator('#bill-type option', { hasText: 'Pesticides purchase' }).waitFor({ state: 'attached' });
  await keyboard.type('Pesticides purchase');
  await typist.fill([
    ['bill-number', 'VC/7'],
    ['bill-party', 'vindhya'],
    ['Item, line 1', 'neem'],
    ['Units, line 1', '6'],
    ['Batch, line 1', 'b1'],
  ]);
  await keyboard.press('F3');
  await isAskedAbout(20);
  await linkRest();
  await page.getByText('6 units linked').waitFor();
  await keyboard.press('F3');
  await page.getByText('Purchase bill PP-1 saved').waitFor();
  expect(await stock()).toBe(20);

  await page.goto(`${PAGE_ORIGIN}/transactions/invoices?invoice_types=PIN`);
  await page.getByRole('row', { name: 'VC/7' }).waitFor();
  await page.getByRole('grid').focus();
  await keyboard.press('Enter');
  await page.getByRole('heading', { name: 'VC/7' }).waitFor();
  await keyboard.press('F4');
  await typist.arrivesAt('Item, line 2');
  await page.getByLabel('Units, line 1').focus();
  await keyboard.type('16');
  await keyboard.press('F3');
  await isAskedAbout(14);
  await linkRest();
  await page.getByText('16 units linked').waitFor();
  await keyboard.press('F3');
  await page.getByText(/Purchase bill .* updated/).waitFor();
  expect(await stock()).toBe(20);
});
