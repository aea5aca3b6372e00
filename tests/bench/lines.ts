/*
 * Makes the sample books of a large shop in a temporary folder and gives timeReports ten lists of
 * sales and purchases to time over them. The books must be complete before that call, as it gets
 * only their folder.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { timeReports } from '../report-times';

// The lists of a large shop's 100,000 bill lines, from a changed choice until their rows stand there.

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
console.log('Making the books of a large shop…\n');
makeSampleBooks(join(folder, 'data.db'), FULL_YEAR);

/**
 * The two beginnings that the addresses below share.
 */
const [STOCK, SPECIAL] = ['/reports/stock-reports', '/reports/special-reports'];

// Each entry is a name to print, an address and a budget in milliseconds, the same 500 for all
// ten.
await timeReports(folder, [
  ['Sales by item', `${STOCK}/sales-statement?`, 500],
  ['Sales line by line', `${STOCK}/sales-statement?group=&summary=false`, 500],
  ['Sales under their customers', `${STOCK}/sales-statement?group=party&summary=false`, 500],
  ['Purchases by item', `${STOCK}/purchase-statement?`, 500],
  ['Register of sales', `${SPECIAL}/sales-register?`, 500],
  ['Register of purchases', `${SPECIAL}/purchase-register?`, 500],
  ['Sales of all representatives', `${SPECIAL}/representative-sales?`, 500],
  ['Sales day by day', `${STOCK}/sale-ara?`, 500],
  ['Bills of all customers', `${STOCK}/dealer-purchases-sales?type=SIN`, 500],
  ['Prices far from the master’s', `${STOCK}/rate-verification?type=SIN`, 500],
]);
