import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { openReadOnly, value } from '@zarvo/service/database';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { launchEngine } from '../../engine/testing/launch-engine';
import { launchPages } from '../launch-pages';
import { printTimes } from '../page-times';

// The analyses of a large shop's year, from a changed choice until the first rows stand there.

const ROUNDS = 6;

const BUSIEST = `
  FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id
  WHERE invoice_type = 'SIN' AND line_type = 'ITEM' AND party_account IS NOT NULL`;

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
console.log('Making the books of a large shop…\n');
makeSampleBooks(join(folder, 'data.db'), FULL_YEAR);
const books = openReadOnly(join(folder, 'data.db'));
const busiest = (column: string) =>
  value<string>(books, `SELECT ${column} ${BUSIEST} GROUP BY ${column} ORDER BY count(*) DESC LIMIT 1`) ?? '';
const [customer, item] = [busiest('party_account'), busiest('product_id')];
const group = value<string>(books, 'SELECT "group" FROM stock WHERE id = ?', item);
const company = value<string>(
  books,
  'SELECT name FROM item_companies WHERE id = (SELECT company FROM stock_groups WHERE id = ?)',
  group,
);
books.close();

const REPORTS: [name: string, address: string, budgetMs: number][] = [
  ['Prices of all sales', 'party-product-price-analysis?', 500],
  ['Prices of all purchases', 'party-product-price-analysis?side=purchases', 300],
  ['Purchases of all suppliers', 'supplier-purchase-analysis?', 300],
  ['Products of a customer', `customer-vs-product-sales?party=${customer}`, 300],
  ['Customers of a product', `product-vs-customer-sales?product=${item}`, 300],
  ['Purchase discounts', 'purchase-discount-analysis?', 300],
  ['Turnover by product group', 'party-product-group-turnover?', 300],
  ['Turnover of a company', `company-turnover?mfr=${encodeURIComponent(company ?? '')}`, 300],
  ['Batches of a group', `group-batch-sales?group=${group}`, 300],
];

const engine = await launchEngine({ folder });
const context = await launchPages(engine);
try {
  const page = await context.newPage();
  for (const [name, choices, budgetMs] of REPORTS) {
    const address = `/reports/analytical-reports/${choices}&start_date=2025-04-01`;
    await page.goto(`${PAGE_ORIGIN}${address}&end_date=2026-03-31`);
    await page.locator('[role$=grid][aria-busy=false] [role=row]').first().waitFor();
    await page.waitForLoadState('networkidle');
    const times: number[] = [];
    // Each round has another last day: the engine keeps the answers that it gave.
    for (let round = 1; round <= ROUNDS; round += 1) {
      times.push(await page.evaluate(timeToRows, `${address}&end_date=2026-03-${31 - round}`));
    }
    printTimes(name, times, budgetMs);
  }
} finally {
  await context.browser()?.close();
  await engine.stop();
  rmSync(folder, { recursive: true, maxRetries: 5 });
}

/** Runs in the page: from changed choices until the list has its new lines. */
async function timeToRows(address: string): Promise<number> {
  const frame = () => new Promise(requestAnimationFrame);
  const isBusy = () => document.querySelector('[role$=grid]')?.getAttribute('aria-busy') === 'true';
  const start = performance.now();
  history.pushState({}, '', address);
  while (!isBusy()) await frame();
  while (isBusy()) await frame();
  return performance.now() - start;
}
