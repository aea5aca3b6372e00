import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { launchEngine } from '../../engine/testing/launch-engine';
import { launchPages } from '../launch-pages';
import { noteTimes, printTimes, savedAfter } from '../page-times';

// The year's longest money books in the window: from Enter on their names to the first rows, and to the last.

const OPENINGS = 5;
const BOOKS = ['Cash Book', '4 Col Day Book'];
const MOMENTS = [
  { moment: 'first rows', text: 'Opening Balance', budgetMs: 300 },
  { moment: 'whole book', text: ' entries on ', budgetMs: 2_000 },
];

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
console.log('Making the books of a large shop…\n');
makeSampleBooks(join(folder, 'data.db'), FULL_YEAR);
const engine = await launchEngine({ folder });
const context = await launchPages(engine);
try {
  for (const book of BOOKS) {
    for (const { moment, text, budgetMs } of MOMENTS) {
      const page = await context.newPage();
      await page.addInitScript(noteTimes, text);
      const times: number[] = [];
      for (let opening = 0; opening < OPENINGS; opening += 1) {
        // After this save no answer of before counts any more.
        const { body } = await engine.call('GET', '/api/zarvo/account-types');
        const ids = (body.data as AccountType[]).map(({ id }) => id).reverse();
        await engine.call('PUT', '/api/zarvo/account-types/order', { ids });
        await page.goto(`${PAGE_ORIGIN}/reports`);
        await page.getByLabel('Find report').fill(book);
        await page.waitForLoadState('networkidle');
        await page.getByRole('link', { name: book }).first().focus();
        await page.keyboard.press('Enter');
        times.push(await savedAfter(page));
      }
      printTimes(`${book}: ${moment}`, times, budgetMs);
      await page.close();
    }
  }
} finally {
  await context.browser()?.close();
  await engine.stop();
  rmSync(folder, { recursive: true, maxRetries: 5 });
}
