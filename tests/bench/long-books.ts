import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { openReadOnly, values } from '@zarvo/service/database';
import type { Page } from 'playwright';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { launchEngine } from '../../engine/testing/launch-engine';
import { launchPages } from '../launch-pages';
import { noteTimes, printTimes, savedAfter } from '../page-times';

// The year's longest lists in the window: from Enter on their names to the first rows, and to the last. Then what a
// change of one bill costs the register that shows them all.

const OPENINGS = 5;
const FIRST_ROWS = { moment: 'first rows', budgetMs: 300 };
const ALL_ROWS = { moment: 'whole list', budgetMs: 1_000 };
const CHANGES = 5;

interface LongList {
  name: string;
  /** The menu's page with the link that opens the list. */
  menu: string;
  address: string;
  /** A text that stands there with the first rows, and one that comes with the last. */
  texts: readonly [first: string, all: string];
}

const [REPORTS, FINANCIAL] = ['/reports', '/reports/financial-reports'];
const OF_MONEY = ['Opening Balance', ' entries on '] as const;
const BILLS: LongList = {
  name: 'Register of sales',
  menu: '/transactions',
  address: '/transactions/invoices?invoice_types=SIN%2CPR',
  texts: ['Loading the rest…', ' bills · Net'],
};
const LISTS: readonly LongList[] = [
  { name: 'Cash Book', menu: REPORTS, address: `${FINANCIAL}/cash-book`, texts: OF_MONEY },
  { name: '4 Col Day Book', menu: REPORTS, address: `${FINANCIAL}/four-column-day-book`, texts: OF_MONEY },
  BILLS,
];

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
console.log('Making the books of a large shop…\n');
makeSampleBooks(join(folder, 'data.db'), FULL_YEAR);
const books = openReadOnly(join(folder, 'data.db'));
const bills = values<string>(
  books,
  "SELECT id FROM invoice_master WHERE invoice_type = 'SIN' ORDER BY date DESC, entry DESC LIMIT ?",
  CHANGES + 1,
);
books.close();
const engine = await launchEngine({ folder });
const context = await launchPages(engine);
try {
  for (const list of LISTS) {
    for (const [place, { moment, budgetMs }] of [FIRST_ROWS, ALL_ROWS].entries()) {
      const page = await context.newPage();
      await page.addInitScript(noteTimes, list.texts[place] ?? '');
      const times: number[] = [];
      for (let opening = 0; opening < OPENINGS; opening += 1) {
        await forgetAnswers();
        await open(page, list);
        times.push(await savedAfter(page));
      }
      printTimes(`${list.name}: ${moment}`, times, budgetMs);
      await page.close();
    }
  }
  await timeChanges();
} finally {
  await context.browser()?.close();
  await engine.stop();
  rmSync(folder, { recursive: true, maxRetries: 5 });
}

async function open(page: Page, { menu, address }: LongList): Promise<void> {
  await page.goto(PAGE_ORIGIN + menu);
  await page.waitForLoadState('networkidle');
  await page.locator(`a[href="${address}"]`).first().focus();
  await page.keyboard.press('Enter');
}

/** Saves something, after which no earlier answer counts any more. */
async function forgetAnswers(): Promise<void> {
  const { body } = await engine.call('GET', '/api/zarvo/account-types');
  const ids = (body.data as AccountType[]).map(({ id }) => id).reverse();
  await engine.call('PUT', '/api/zarvo/account-types/order', { ids });
  const [item]: StockItem[] = (await engine.call('GET', '/api/zarvo/items')).body;
  if (item) await engine.call('PUT', `/api/zarvo/stock/${item.id}`, { ...item, mrp: item.mrp + 1 });
}

/** Times how the register follows bills that are deleted elsewhere. */
async function timeChanges(): Promise<void> {
  const page = await context.newPage();
  await open(page, BILLS);
  const count = page.getByText(BILLS.texts[1]);
  await count.waitFor();
  const times: number[] = [];
  let bytes = 0;
  page.on('response', response => {
    if (!response.url().includes('/document-register')) return;
    bytes += Number(response.headers()['content-length'] ?? 0);
  });
  for (const bill of bills) {
    const before = await count.textContent();
    await engine.call('DELETE', `/api/zarvo/invoice/${bill}`);
    const shown = await page.evaluateHandle(old => {
      const asked = performance.now();
      // The page is told of the focus, as when the user comes back to this tab.
      window.dispatchEvent(new Event('focus'));
      return new Promise<number>(resolve => {
        const look = () => {
          const text = document.body.textContent ?? '';
          if (text.includes(old)) requestAnimationFrame(look);
          else resolve(performance.now() - asked);
        };
        look();
      });
    }, before ?? '');
    times.push(await shown.jsonValue());
  }
  printTimes(`${BILLS.name}: a bill less`, times.slice(1), FIRST_ROWS.budgetMs);
  console.log(`${(bytes / bills.length / 1000).toFixed(0)} kB of it travel after each change`);
}
