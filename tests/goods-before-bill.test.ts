/*
 * Goods are received on a delivery note first and billed afterwards, and the stock must count them
 * once. One test does it by keyboard in the pages and lets the bill grow later; the other writes
 * the receipts straight to the engine and links a bill of nine lines. In both, F3 doesn't save
 * while a line has recorded goods that could be linked, but leads to that line's cell. Both begin
 * the bill and link the goods through the same two helpers, which rely on where the cursor stands.
 */
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { blankReceipt } from '../pages/stock/goods-movements/model';
import { openPages } from './open-pages';
import { Shop } from './shop';
import { Typist } from './typing';

test('goods that came before their bill are counted once, also when the bill grows later', async () => {
  const shop = await Shop.open();
  const page = await (await openPages(shop.engine)).newPage();
  const typist = new Typist(page);
  const { keyboard } = page;
  const stock = async () => (await shop.state()).stock;
  // Waits for the question and for the cursor, because linking goes on from the cell that has the
  // focus.
  const isAskedAbout = async (units: number) => {
    const question = page.getByText(`${units} Neem Gold 1ltr came with DC 1 and aren't linked.`);
    await question.waitFor();
    await typist.arrivesAt('Goods already received, line 1');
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

  await beginPurchase(page, typist);
  await typist.fill([
    ['Item, line 1', 'neem'],
    ['Units, line 1', '6'],
    ['Batch, line 1', 'b1'],
  ]);
  await keyboard.press('F3');
  // The first F3 asks about all 20 units received, though the bill has only 6; only the second
  // one, after the linking, saves.
  await isAskedAbout(20);
  await linkFirst(page, typist);
  await page.getByText('6 units linked').waitFor();
  await keyboard.press('F3');
  await page.getByText('Purchase bill PP-1 saved').waitFor();
  // The 6 billed units are part of the 20 received. Counted twice, they would make 26.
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
  // Of the 20 received, 6 were linked by the first save, so 14 are left to ask about.
  await isAskedAbout(14);
  await linkFirst(page, typist);
  // The line now has its 6 from before and 10 of the remaining 14; the other 4 stay unlinked.
  await page.getByText('16 units linked').waitFor();
  await keyboard.press('F3');
  await page.getByText(/Purchase bill .* updated/).waitFor();
  expect(await stock()).toBe(20);
});

test('a load of three products in two batches each is linked by Enter, Escape and F3 alone', async () => {
  const shop = await Shop.open();
  await shop.addProduct('ZINC PLUS', 'ZP1', { sale_price: 118, mrp: 150 });
  await shop.addProduct('BHUMITRA', 'BH1', { sale_price: 118, mrp: 150 });
  const goods = async (): Promise<StockItem[]> =>
    (await shop.read('items')).filter(({ entry_type }: StockItem) => entry_type === 'ITEM');
  // A batch that doesn't exist gives undefined in its place, so it fails the comparison instead of
  // shifting the numbers.
  const inStock = async () =>
    (await goods()).map(({ sku, batches }) => [
      sku,
      ...['B31', 'B32'].map(name => batches.find(({ number }) => number === name)?.closing_stock),
    ]);
  for (const item of await goods()) {
    // One of the free goods comes later.
    for (const [batch_number, quantity_change] of [
      ['B31', 8] as const,
      ['B32', item.sku === 'ZP1' ? 10 : 11] as const,
    ]) {
      // All six receipts carry the same document number, as one load; each has its own product and
      // batch.
      const entry = { ...blankReceipt(item.id, item), document_reference: '77' };
      await shop.write('inventory-movements', { ...entry, batch_number, quantity_change });
    }
  }

  const page = await (await openPages(shop.engine)).newPage();
  const typist = new Typist(page);
  await beginPurchase(page, typist);
  let line = 0;
  for (const item of ['bh1', 'ng1', 'zp1']) {
    for (const [units, rate, batch] of [
      ['10', '90', 'b32'],
      ['1', '0', 'b32'],
      ['8', '90', 'b31'],
    ] as const) {
      line += 1;
      await typist.fill([
        [`Item, line ${line}`, item],
        [`Units, line ${line}`, units],
        [`Rate incl., line ${line}`, rate],
        [`Batch, line ${line}`, batch],
      ]);
    }
  }
  for (const asked of [1, 2, 3, 4, 5, 6, 7, 9]) {
    await page.keyboard.press('F3');
    await typist.arrivesAt(`Goods already received, line ${asked}`);
    await linkFirst(page, typist);
    // Escape leaves the list of goods and must bring the cursor back to the same cell, from where
    // the next F3 finds the next line.
    await page.keyboard.press('Escape');
    await typist.arrivesAt(`Goods already received, line ${asked}`);
  }
  await page.keyboard.press('F3');
  await page.getByText('Purchase bill PP-1 saved').waitFor();
  expect(await inStock()).toEqual([
    ['BH1', 8, 11],
    ['NG1', 8, 11],
    ['ZP1', 8, 11],
  ]);
});

/** Opens a bill of the shop's supplier; the items come next. */
async function beginPurchase(page: Page, typist: Typist): Promise<void> {
  await page.goto(`${PAGE_ORIGIN}/transactions/invoice-inward/new`);
  await typist.arrivesAt('bill-type');
  // The kinds of bill are loaded after the page, and typing in a select only finds options that
  // are there. Playwright doesn't count an option in a closed list as visible, hence `attached`.
  await page.locator('#bill-type option', { hasText: 'Pesticides purchase' }).waitFor({ state: 'attached' });
  await page.keyboard.type('Pesticides purchase');
  await typist.fill([
    ['bill-number', 'VC/7'],
    ['bill-party', 'vindhya'],
  ]);
}

/** Links the first goods that are offered, from the line's cell on. */
async function linkFirst(page: Page, typist: Typist): Promise<void> {
  // The first Enter opens the cell, the second its list, and the third takes the option at the
  // top. Each step waits for the one before, since a key pressed too early would go elsewhere.
  await page.keyboard.press('Enter');
  await typist.arrivesAt('Add recorded goods');
  await page.keyboard.press('Enter');
  await page.getByRole('option').first().waitFor();
  await page.keyboard.press('Enter');
}
