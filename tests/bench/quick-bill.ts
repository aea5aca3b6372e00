/*
 * Times the quick bill in a real browser over a large shop's sample books: typing units, ten
 * saves, and ten prints that end in a PDF. The quick bill is set up through the engine before a
 * page opens, and every round loads it afresh. Save times come from the page-times helpers; print
 * times are taken here, from F10 until Printing hands its file to saveFile.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { browserPlatform } from '../../desktop/src/platform/browser-platform';
import { Printing } from '../../desktop/src/printing/printing';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { launchEngine } from '../../engine/testing/launch-engine';
import { launchPages } from '../launch-pages';
import { noteTimes, printTimes, savedAfter, timeKeys } from '../page-times';

// The counter at noon, over the books of a large shop: from the last key to "saved", and to the printed slip.

const KEY_BUDGET_MS = 16;
const SAVE_BUDGET_MS = 100;
const PDF_BUDGET_MS = 500;
const BILLS = 10;
const ITEMS = 5;

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
console.log('Making the books of a large shop…\n');
makeSampleBooks(join(folder, 'data.db'), FULL_YEAR);
const engine = await launchEngine({ folder });
const context = await launchPages(engine, ['--disable-frame-rate-limit', '--disable-gpu-vsync']);
const desktop = browserPlatform({ userData: folder, resources: folder });
try {
  // This comes before the first page, which would otherwise load without the chosen items and
  // book.
  await setUpQuickBill();
  await context.addInitScript(noteTimes, ' saved');
  const page = await context.newPage();
  const open = async () => {
    await page.goto(`${PAGE_ORIGIN}/transactions/quick-bill`);
    await page.getByLabel('units', { exact: false }).first().waitFor();
    await page.waitForLoadState('networkidle');
  };

  await open();
  // The first two keys are both 3, then Backspace and 3 take turns, so the typed text is never
  // empty and never longer than 33.
  const digits = Array.from({ length: 60 }, (_, key) => (key && key % 2 === 0 ? 'Backspace' : '3'));
  await timeKeys(page, 'Units typed', digits, KEY_BUDGET_MS);

  const saves: number[] = [];
  for (let bill = 0; bill < BILLS; bill += 1) {
    await open();
    for (const key of ['2', 'Enter', 'Enter', '3', 'F3']) await page.keyboard.press(key);
    saves.push(await savedAfter(page));
  }
  printTimes('From the save key to "saved"', saves, SAVE_BUDGET_MS);

  // Printing keeps one saveFile for all rounds, and that looks up tellFile when it is called.
  // Replacing the variable is enough to wait for the next file.
  let tellFile = () => {};
  const printing = new Printing(desktop, {
    printWithDialog: async () => undefined,
    saveFile: async () => {
      tellFile();
      return null;
    },
  });
  const session = { apiBaseUrl: engine.origin, headers: { 'X-Zarvo-Runtime-Secret': engine.secret } };
  // A file takes the place of the printer: up to there the way is the same.
  await page.exposeFunction('printBill', (request: Record<string, unknown>) =>
    printing.print(
      { ...session, mode: 'managed_primary', storeId: 'store', ledgerId: 'year' },
      { ...request, output: 'pdf' },
    ),
  );
  const papers: number[] = [];
  for (let bill = 0; bill < BILLS; bill += 1) {
    await open();
    // The load in open brought a new window object, so the replaced print is gone and must be set
    // again.
    await page.evaluate(() => {
      Reflect.get(window, 'zarvo').print = Reflect.get(window, 'printBill');
    });
    for (const key of ['2', 'Enter', 'Enter', '3']) await page.keyboard.press(key);
    // The promise exists before F10 is pressed, so even a file that comes at once is noticed.
    const written = new Promise<void>(resolve => {
      tellFile = resolve;
    });
    // The units are already typed when the clock starts; only the print key and its work count.
    const start = performance.now();
    await page.keyboard.press('F10');
    await written;
    papers.push(performance.now() - start);
  }
  printTimes('From the print key to the PDF', papers, PDF_BUDGET_MS);
} finally {
  // The folder is deleted last, after the browser, the desktop platform and the engine that were
  // given it or its books.
  await context.browser()?.close();
  await desktop.close();
  await engine.stop();
  rmSync(folder, { recursive: true, maxRetries: 5 });
}

/** Sets the quick bill up with the first items of one category that have stock, in the first book that sells them. */
async function setUpQuickBill(): Promise<void> {
  const { body } = await engine.call('GET', '/api/zarvo/items');
  const stocked = (body as StockItem[]).filter(
    item => item.entry_type === 'ITEM' && item.quantity_on_hand > 9,
  );
  // The first stocked item sets the category, and at most five items of that category are taken,
  // so one book can sell them all.
  const items = stocked.filter(({ category }) => category === stocked[0]?.category).slice(0, ITEMS);
  const records = async (list: string) => {
    const answer = await engine.call('GET', `/api/collections/${list}/records?perPage=500`);
    return answer.body.items as Record<string, string>[];
  };
  const types = await records('transaction_types');
  const series = await records('document_series');
  // The fields arrive as unknown, hence the check for an array before looking inside it.
  const sells = ({ item_categories, invoice_type }: Record<string, unknown>) =>
    invoice_type === 'SIN' && Array.isArray(item_categories) && item_categories.includes(items[0]?.category);
  // A sale type that lists the category is preferred; without one, the first type for sales will
  // do.
  const type = types.find(sells) ?? types.find(({ invoice_type }) => invoice_type === 'SIN');
  // The book is the first series that belongs to the type. It stays undefined if there is none.
  const book = series.find(({ transaction_type }) => transaction_type === type?.id)?.id;
  const setup = { items: items.map(({ id }) => id), shown: [], book, printer: '', layout: '', copies: 1 };
  // Each call carries a new request id.
  const { status } = await engine.call('PUT', '/api/zarvo/quick-bill', setup, {
    'x-zarvo-request-id': crypto.randomUUID(),
  });
  // A refused set-up ends the run here, before anything is timed.
  if (status !== 200) throw new Error(`The set-up was not taken (${status})`);
}
