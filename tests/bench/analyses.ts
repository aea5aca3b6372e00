/*
 * Fills a temporary folder with the sample books of a large shop, asks them which customer and
 * product have the most sale lines, and passes nine report addresses with budgets in milliseconds
 * to timeReports. The choices come from the books themselves, so the narrowed reports get as much
 * work as the sample offers.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openReadOnly, value } from '@zarvo/service/database';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { type TimedReport, timeReports } from '../report-times';

// The analyses of a large shop's year, from a changed choice until the first rows stand there.

const BUSIEST = `
  FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id
  WHERE invoice_type = 'SIN' AND line_type = 'ITEM' AND party_account IS NOT NULL`;

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
console.log('Making the books of a large shop…\n');
makeSampleBooks(join(folder, 'data.db'), FULL_YEAR);
const books = openReadOnly(join(folder, 'data.db'));
/**
 * The column goes into the SQL text as it stands, because a column name cannot be a bound
 * parameter; both calls pass fixed names.
 */
const busiest = (column: string) =>
  value<string>(books, `SELECT ${column} ${BUSIEST} GROUP BY ${column} ORDER BY count(*) DESC LIMIT 1`) ?? '';
const [customer, item] = [busiest('party_account'), busiest('product_id')];
/**
 * The name is quoted because GROUP is a keyword of SQL.
 */
const group = value<string>(books, 'SELECT "group" FROM stock WHERE id = ?', item);
const company = value<string>(
  books,
  'SELECT name FROM item_companies WHERE id = (SELECT company FROM stock_groups WHERE id = ?)',
  group,
);
// Closed before timeReports gets the same folder.
books.close();

const REPORTS: TimedReport[] = [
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

await timeReports(
  folder,
  REPORTS.map(([name, choices, budgetMs]) => [name, `/reports/analytical-reports/${choices}`, budgetMs]),
);
