/*
 * Takes two bills of one supplier from photo to saved purchase and measures success by the stock
 * on hand. The reading is scripted: `read` puts a bill into `printed`, which the shop's reader
 * returns, and then works the page with keys. The first bill has its item typed in by name; the
 * second carries the same line and must show as matched without that. The order of the two
 * therefore matters.
 */
import { sampleRead, sampleReadLine } from '@zarvo/bill-model/bill-read/sample-read';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { openPages } from './open-pages';
import { openReadingShop } from './reading-shop';
import { Typist } from './typing';

/**
 * For `expect.poll`, which otherwise gives up after one second.
 */
const PATIENCE = { timeout: 30_000 };
const PHOTOS = `${PAGE_ORIGIN}/transactions/invoice-inward/photos`;

/** One that says of itself which bill it shows. */
async function photoOf(page: Page, text: string): Promise<Buffer> {
  // The function runs in the page and cannot see variables of the test, so the text goes in as an
  // argument and the picture comes back as a data URL, whose part after the comma is the base64.
  const url = await page.evaluate(printed => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 900, height: 1200 });
    const context = canvas.getContext('2d');
    if (context) {
      context.fillStyle = 'white';
      context.fillRect(0, 0, 900, 1200);
      context.fillStyle = 'black';
      context.font = '40px sans-serif';
      context.fillText(printed, 100, 150);
    }
    return canvas.toDataURL('image/png');
  }, text);
  return Buffer.from(url.split(',')[1] ?? '', 'base64');
}

test('a photographed purchase is saved by keys alone, and the next bill of its supplier needs no choice', async () => {
  const { printed, masters, engine, books } = await openReadingShop();
  const [item] = masters.items;
  // Both bills name this supplier by its GSTIN, so it must have one; it must also be in the shop's
  // own state.
  const supplier = masters.suppliers.find(
    ({ gstin, town }) => gstin && town.state_code === masters.stateCode,
  );
  if (!item || !supplier) throw new Error('The sample lacks an item or a supplier.');
  const description = `SPL. MIX 7 ${item.listed.packing_label}`;
  const line = sampleReadLine({ description, printed_pack: '', gst_rate: item.gst_rate });

  const context = await openPages(engine);
  const page = await context.newPage();
  const typist = new Typist(page);
  // The handler below reads this variable when a file chooser opens, so one handler serves both
  // bills, provided `read` draws the new photo before it presses Choose.
  let photo: Buffer = Buffer.alloc(0);
  page.on('filechooser', chooser =>
    chooser.setFiles({ name: 'bill.png', mimeType: 'image/png', buffer: photo }),
  );
  const read = async (invoice_number: string) => {
    // Set before the page asks for a reading, because the reader returns whatever bill stands here
    // at that moment.
    printed.bill = sampleRead({
      supplier_gstin: supplier.gstin,
      invoice_number,
      invoice_date: '2025-09-12',
      lines: [line],
    }).result;
    photo = await photoOf(page, invoice_number);
    await typist.tabTo('Choose');
    await typist.press('Enter');
    await typist.arrivesAt('Take another');
    await typist.tabTo('Read the bill');
    await typist.press('Enter');
  };
  const onHand = async () => {
    const items: StockItem[] = await books.read('items');
    return items.find(({ id }) => id === item.id)?.quantity_on_hand ?? 0;
  };

  await page.goto(PHOTOS);
  await typist.arrivesAt('Photograph the bill');
  // Taken before anything is bought, since both later checks count from it: ten more after the
  // first bill, twenty after the second.
  const before = await onHand();
  await read('KA-12');
  await typist.arrivesAt('1 line read');
  await typist.enterTo('Item, line 1');
  await typist.keyboard.type(item.name);
  await typist.press('Enter');
  // The shop buys in several books.
  await typist.press('F3');
  await typist.arrivesAt('Bill type');
  await typist.keyboard.type('Pesticides');
  await typist.press('F3');
  await page.getByText(/Purchase bill .* saved/).waitFor();
  expect(await onHand()).toBe(before + 10);
  // A saved bill must leave no draft behind.
  expect((await books.read('entry-drafts')).data).toEqual([]);

  await typist.arrivesAt('Photograph the bill');
  await read('KA-13');
  await typist.arrivesAt('1 line read');
  await page.getByText('Matched').waitFor();
  await typist.press('F3');
  await typist.arrivesAt('Bill type');
  await typist.keyboard.type('Pesticides');
  await typist.press('F3');
  // Polls the books instead of waiting for the page's message: the stock stays at ten more until
  // the second bill is in.
  await expect.poll(onHand, PATIENCE).toBe(before + 20);
});
