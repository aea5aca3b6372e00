/*
 * Times the stock reports on sample books of a full year against bounds measured on the same
 * database. Three plain queries give the cost of reading the goods moved, the goods received and
 * the lines billed. The bound of a report is one of these figures, a sum of two, or a figure
 * doubled. Bounds are taken first, then the reports run one by one, and the temporary folder goes
 * at the end whether or not they succeed.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openReadOnly, value } from '@zarvo/service/database';
import { yearBounds } from '../src/figures/year-bounds';
import { bankStock, bankStockAtCost } from '../src/reports/stock/bank-stock';
import { cumulativeStock } from '../src/reports/stock/cumulative-stock';
import { dailyStock } from '../src/reports/stock/daily-stock';
import { expiryRegister } from '../src/reports/stock/expiry-register';
import { groupAnalysis } from '../src/reports/stock/group-analysis';
import { netPurchases } from '../src/reports/stock/net-purchases';
import { dailyMovement, sourceStatement } from '../src/reports/stock/stock-receipts';
import { stockRows } from '../src/reports/stock/stock-rows';
import { stockValues } from '../src/reports/stock/stock-values';
import { FULL_YEAR, makeSampleBooks } from '../src/sample/sample-books';
import { median, report } from '../testing/measure';

// The reports on a large shop's stock beside one pass over what they read.

const LARGEST_CATEGORY = `
  SELECT category FROM stock JOIN stock_groups product ON product.id = stock."group"
  GROUP BY category ORDER BY count(*) DESC LIMIT 1`;

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
try {
  console.log('Making the books of a large shop…\n');
  makeSampleBooks(join(folder, 'data.db'), FULL_YEAR);
  const database = openReadOnly(join(folder, 'data.db'));
  // Reports take their period as a start and an end. This one covers the books' year, the month
  // below a part of it.
  const year = yearBounds(database);
  const month = { start: '2025-10-01', end: '2025-10-31' };
  // `as const` keeps 'product' a literal type instead of widening it to any string.
  const all = { include_zero: true, group_by: 'product' } as const;
  const group = value<string>(database, 'SELECT "group" FROM stock ORDER BY id LIMIT 1') ?? '';
  const category = value<string>(database, LARGEST_CATEGORY);
  // The statement is prepared once, outside the median, and gives rows as plain arrays, so the
  // figure stays close to the bare cost of reading.
  const bare = (sql: string) => {
    const statement = database.prepare(sql).raw();
    return median(() => statement.all());
  };
  const goods = bare('SELECT item, sum(quantity) FROM stock_moves GROUP BY item');
  const received = bare("SELECT * FROM stock_moves WHERE kind IN ('purchases', 'sales_returns')");
  const billed = bare('SELECT product_id, sum(net_amount) FROM invoice_items GROUP BY product_id');
  // Here the work is merely wrapped in functions, while the bounds are already numbers. If goods
  // took 40 ms and received 25 ms, the stock with source would be held against 65 ms.
  const figures: [name: string, bound: number, work: () => unknown][] = [
    ['stock statement of the year', goods, () => stockRows(database, year, all)],
    ['daily movement of a month', goods, () => dailyMovement(database, month, all)],
    ['stock with source, the year', goods + received, () => sourceStatement(database, year, all)],
    [
      'daily stock of a category, the year',
      goods + received,
      () => dailyStock(database, year, { ...all, category }),
    ],
    ['stock values of the year', goods + billed, () => stockValues(database, year, all)],
    ['bank stock', goods, () => bankStock(database, { end_date: year.end, include_zero: true })],
    [
      'bank stock at cost',
      goods + billed,
      () => bankStockAtCost(database, { end_date: year.end, include_zero: true }),
    ],
    ['technical stock statement', 2 * goods, () => cumulativeStock(database, year, all)],
    [
      'net purchases of a month',
      2 * goods,
      () => netPurchases(database, month, { categories: [], companies: [] }),
    ],
    ['batches by expiry', received, () => expiryRegister(database, year)],
    ['one product by party and packing', billed, () => groupAnalysis(database, year, { type: 'SIN', group })],
  ];
  // The median is taken before report is called, so printing doesn't enter the span.
  for (const [name, bound, work] of figures) report(name, median(work), bound);
  database.close();
} finally {
  rmSync(folder, { recursive: true });
}
