/*
 * Writes a year of sample books into a temporary folder, times a few bare queries on them, and
 * then times the analysis reports on the same read-only connection. Each report's median is
 * printed beside the median of the query that reads similar rows. The work runs as soon as the
 * module is loaded, and the folder is removed even when a step throws.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openReadOnly } from '@zarvo/service/database';
import { yearBounds } from '../src/figures/year-bounds';
import { monthlyCustomerSales, monthlyReceipts } from '../src/reports/analytics/monthly-customers';
import { monthlyPurchases, monthlySales } from '../src/reports/analytics/monthly-items';
import { productAnalysis } from '../src/reports/analytics/product-analysis';
import { billWise, dayToDaySales } from '../src/reports/analytics/trade-bills';
import { FULL_YEAR, makeSampleBooks } from '../src/sample/sample-books';
import { median, report } from '../testing/measure';

// What a large shop sold in a year, by bill, day, product and month, beside one pass over what it is read from.

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
try {
  console.log('Making the books of a large shop…\n');
  makeSampleBooks(join(folder, 'data.db'), FULL_YEAR);
  const database = openReadOnly(join(folder, 'data.db'));
  const year = yearBounds(database);
  const bare = (sql: string) => {
    // Prepared once outside the timed function, so the bound holds only the running of the query.
    // Raw rows are arrays, which spares the cost of naming columns.
    const statement = database.prepare(sql).raw();
    return median(() => statement.all());
  };
  const sold = bare(
    `SELECT bill.date, sum(line.net_amount) FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id
     WHERE invoice_type = 'SIN' GROUP BY bill.date, bill.entry`,
  );
  const received = bare('SELECT account, sum(credit) FROM ledger GROUP BY account');
  // The first seven characters of a date are its month: '2025-11-04' gives '2025-11'. GROUP BY 1,
  // 2 means the first two columns of the result, item and month.
  const goods = bare(
    'SELECT item, substr(date, 1, 7) AS month, sum(quantity) FROM stock_moves GROUP BY 1, 2',
  );
  const bills = { trade: 'sales', returns: false, category: '' } as const;
  const customers = { group_by: 'area', include_returns: true, companies: [] } as const;
  // The bounds are numbers measured already, while the reports are functions that run only when
  // the loop below hands them to median.
  const figures: [name: string, bound: number, work: () => unknown][] = [
    ['bills of the year', sold, () => billWise(database, year, bills)],
    ['day to day sales', sold, () => dayToDaySales(database, year, { ...bills, with_tax: 'Y' })],
    ['sales by product', sold, () => productAnalysis(database, year, { type: 'SIN', category: '' })],
    ['months of customers', sold, () => monthlyCustomerSales(database, year, customers)],
    ['months of receipts', received, () => monthlyReceipts(database, year, customers)],
    [
      'months of product groups',
      goods,
      () => monthlySales(database, year, { by: 'product_name', include_returns: true }),
    ],
    [
      'months of purchases',
      goods,
      () => monthlyPurchases(database, year, { group_by: 'product', companies: [], accounts: [] }),
    ],
  ];
  for (const [name, bound, work] of figures) report(name, median(work), bound);
  // Closed before the folder with the database file is removed.
  database.close();
} finally {
  rmSync(folder, { recursive: true });
}
