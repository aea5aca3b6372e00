/*
 * Times typing, saving and PDF output for sale bills in a real browser, against an engine that
 * runs over a large shop's sample books. One bill of up to 300 lines is made first; openBill
 * stores its first lines as a new draft and opens that, so each round starts from an unsaved bill.
 * Key and save times come from the helpers in page-times, while the PDF is timed here, from the
 * key press until Printing hands over the file. The engine, the browser and the desktop platform
 * share one temporary folder, which is removed last.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { blankBillLine } from '@zarvo/bill-model/bill-line';
import { lineForItem } from '@zarvo/bill-model/item-line';
import { setLineBatch, sortBatches } from '@zarvo/bill-model/line-batches';
import { setLineUnits } from '@zarvo/bill-model/line-changes';
import type { NewEntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { openWritable } from '@zarvo/service/database';
import { isExpired } from '@zarvo/values/batch-dates';
import type { Page } from 'playwright';
import { browserPlatform } from '../../desktop/src/platform/browser-platform';
import { Printing } from '../../desktop/src/printing/printing';
import { AREAS } from '../../engine/src/areas';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { answeringBooks } from '../../engine/testing/answering-books';
import { BillPage, type TypedBill } from '../../engine/testing/bill-page';
import { launchEngine } from '../../engine/testing/launch-engine';
import { launchPages } from '../launch-pages';
import { noteTimes, printTimes, savedAfter, timeKeys } from '../page-times';

// Bills on the whole screen over the books of a large shop: what a key, a save and a PDF take, as the shopkeeper sees them.

const KEY_BUDGET_MS = 16;
const SAVE_BUDGET_MS = 150;
const PDF_BUDGET_MS = 1000;
const MOST_LINES = 300;
const FEW_LINES = 5;
const DAY = '2026-03-31';
const KEYS = 60;
const SAVES = 5;
const NEW_SALE = `${PAGE_ORIGIN}/transactions/invoice-outward/new`;

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
/**
 * typedBill runs while the module is still loading, so the constants it reads must stand above
 * this line. It also closes its own database before the engine starts on the file.
 */
const bill = await typedBill(join(folder, 'data.db'));
const engine = await launchEngine({ folder });
// The browser draws frames as soon as they are ready: waiting for the screen's next turn would hide what the work
// takes.
const context = await launchPages(engine, ['--disable-frame-rate-limit', '--disable-gpu-vsync']);
const desktop = browserPlatform({ userData: folder, resources: folder });
try {
  // An init script runs again after every navigation, so it outlives the page.goto in openBill. It
  // has to be added before the page is opened.
  await context.addInitScript(noteTimes, 'Bill saved');
  const page = await context.newPage();

  await openBill(page, MOST_LINES);
  await page.getByRole('region', { name: 'Bill lines' }).evaluate(view => {
    view.scrollTop = view.scrollHeight / 2;
  });
  await page.getByLabel(`Units, line ${MOST_LINES / 2 + 1}`, { exact: true }).focus();
  // The typed quantity is never empty, and has no more digits than a shop has units.
  const digits = Array.from({ length: KEYS }, (_, key) => (key && key % 2 === 0 ? 'Backspace' : '3'));
  // Key 0 must not be a Backspace although 0 % 2 is 0, hence the extra test. The keys run 3, 3,
  // Backspace, 3, Backspace, so the typed text goes 3, 33, 3, 33.
  await timeKeys(page, `Units typed in a bill of ${MOST_LINES} lines`, digits, KEY_BUDGET_MS);
  // Five down and five up: every ten keys end on the line where they began, so 60 keys stay within
  // five lines of it.
  const arrows = Array.from({ length: KEYS }, (_, key) => (key % 10 < 5 ? 'ArrowDown' : 'ArrowUp'));
  await timeKeys(page, 'Arrows from line to line', arrows, KEY_BUDGET_MS);
  await page.getByRole('combobox', { name: `Item, line ${MOST_LINES + 1}` }).focus();
  await timeKeys(page, 'An item looked up among 5,000', [...'neem urea zinc potash copper'], KEY_BUDGET_MS);

  for (const lines of [FEW_LINES, MOST_LINES]) {
    const times: number[] = [];
    for (let save = 0; save < SAVES; save += 1) {
      await openBill(page, lines);
      // A bill from Drafts opens at its end.
      await page.getByLabel(`Units, line ${lines}`, { exact: true }).focus();
      // The quantity is changed before each save, and this typing comes before the save key.
      await page.keyboard.type('3');
      await page.keyboard.press('F3');
      times.push(await savedAfter(page));
    }
    printTimes(`From the save key to "saved", ${lines} lines`, times, SAVE_BUDGET_MS);
  }

  // Printing is built once, but its saveFile calls whatever function tellFile holds at that
  // moment. Each round below puts its own resolver there.
  let tellFile = () => {};
  const printing = new Printing(desktop, {
    printWithDialog: async () => undefined,
    saveFile: async () => {
      tellFile();
      return null;
    },
  });
  const session = { apiBaseUrl: engine.origin, headers: { 'X-Zarvo-Runtime-Secret': engine.secret } };
  // An exposed function runs in this process, not in the browser, and stays on the page through
  // navigations. It is therefore exposed once, outside the loops.
  await page.exposeFunction('printBill', (request: Record<string, unknown>) =>
    printing.print({ ...session, mode: 'managed_primary', storeId: 'store', ledgerId: 'year' }, request),
  );
  for (const lines of [FEW_LINES, MOST_LINES]) {
    const times: number[] = [];
    for (let save = 0; save < SAVES; save += 1) {
      await openBill(page, lines);
      // openBill loads the page anew and with it a new window object, so print must be replaced
      // again in every round.
      await page.evaluate(() => {
        Reflect.get(window, 'zarvo').print = Reflect.get(window, 'printBill');
      });
      await page.getByRole('button', { name: 'Print options' }).click();
      const item = page.getByRole('menuitem', { name: 'Save & download PDF' });
      // The menu is opened and the item focused before the clock starts; only Enter and what
      // follows it are timed.
      await item.focus();
      // The resolver must be in place before Enter is pressed. Otherwise the file could be told to
      // the last round's promise, and this round would wait forever.
      const written = new Promise<void>(resolve => {
        tellFile = resolve;
      });
      const start = performance.now();
      await page.keyboard.press('Enter');
      await written;
      times.push(performance.now() - start);
      // Nobody types a bill faster than this.
      await page.waitForTimeout(500);
    }
    printTimes(`From the save key to the PDF, ${lines} lines`, times, PDF_BUDGET_MS);
  }
} finally {
  // What uses the folder is closed before the folder is deleted. The retries help where the system
  // still holds a file for a moment.
  await context.browser()?.close();
  await desktop.close();
  await engine.stop();
  rmSync(folder, { recursive: true, maxRetries: 5 });
}

/** Makes a sale of that many different items on credit, over a large shop's year. */
async function typedBill(file: string): Promise<TypedBill> {
  console.log('Making the books of a large shop…\n');
  const { masters, random } = makeSampleBooks(file, FULL_YEAR);
  const database = openWritable(file);
  const books = answeringBooks(database, AREAS);
  // The plain bill supplies the party, the tax and the category of goods; its own lines are
  // replaced below.
  const plain = await new BillPage(books, masters, random).plainBill('SIN', DAY, 1);
  const items: StockItem[] = await books.read('items');
  database.close();
  const category = items.find(({ id }) => id === plain.lines[0]?.product_id)?.category;
  const sold = items.flatMap(item => {
    // Only the first batch in the order of sortBatches is looked at. An item without batches gives
    // undefined here and is left out.
    const [batch] = sortBatches(item.batches, DAY);
    // The save asks about an expired batch.
    const isSold = item.category === category && batch && !isExpired(batch.expiry_date, DAY);
    return isSold ? [{ item, batch }] : [];
  });
  const lines = sold.slice(0, MOST_LINES).map(({ item, batch }, index) => {
    const line = lineForItem(blankBillLine(String(index + 1)), item, 'SIN', plain.tax, []);
    // Units run from 1 to 17 and start over: index 16 gives 17, index 17 gives 1.
    return setLineUnits(setLineBatch(line, batch.id), 1 + (index % 17), plain.tax);
  });
  return { ...plain, lines };
}

/** Opens the bill from Drafts with its first lines. */
async function openBill(page: Page, lineCount: number): Promise<void> {
  // Fifteen characters from 0-9 and a-z, new for every call, so each opening writes a draft of its
  // own. A byte of 35 becomes "z", one of 36 becomes "0".
  const id = Array.from(crypto.getRandomValues(new Uint8Array(15)), byte => (byte % 36).toString(36)).join(
    '',
  );
  const { draft: invoice, shipTo, tax } = bill;
  const draft: NewEntryDraft = {
    family: 'bill',
    kind: 'SIN',
    document_id: '',
    number: '',
    party: invoice.party.name,
    lines: lineCount,
    amount: 0,
    opener: { path: new URL(NEW_SALE).pathname, search: {} },
    value: { invoice, lines: bill.lines.slice(0, lineCount), shipTo, tax },
    source: null,
    revision: 0,
  };
  const { status } = await engine.call('PUT', `/api/zarvo/entry-drafts/${id}`, draft);
  if (status !== 200) throw new Error(`The draft was not taken (${status})`);
  await page.goto(`${NEW_SALE}?draft=${id}`);
  await page.getByRole('combobox', { name: `Item, line ${lineCount + 1}` }).waitFor();
  await page.waitForLoadState('networkidle');
}
