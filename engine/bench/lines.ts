/*
 * Times the line reports on sample books of a full year and prints each beside the time of a plain
 * join of bills and their lines. That join is measured once, and its figure stands in every row as
 * the bound to compare with. The books lie in a temporary folder that is removed at the end, even
 * after a failure.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { billLineKinds } from '@zarvo/native-contract/books/reports/lines/bill-lines';
import { type BooksDatabase, openReadOnly } from '@zarvo/service/database';
import { joinParts } from '../src/figures/written-json';
import { yearBounds } from '../src/figures/year-bounds';
import { billLineStatement } from '../src/reports/lines/bill-lines';
import { purchaseRegister, representativeSales, salesRegister } from '../src/reports/lines/registers';
import { FULL_YEAR, makeSampleBooks } from '../src/sample/sample-books';

// The reports that list every line of a large shop's year, as they are sent, beside the bare lines.

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
const file = join(folder, 'data.db');
try {
  console.log('Making the books of a large shop…\n');
  makeSampleBooks(file, FULL_YEAR);
  benchLines(openReadOnly(file));
} finally {
  rmSync(folder, { recursive: true });
}

function benchLines(database: BooksDatabase): void {
  const year = yearBounds(database);
  // Prepared outside the measurement, so that the bound holds the reading of rows alone.
  const bare = database.prepare(
    `SELECT line.id, line.quantity, line.net_amount, line.product_id, line.batch_number
     FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id
     WHERE bill.invoice_type = 'SIN' ORDER BY bill.date`,
  );
  const bound = median(() => bare.raw().all());
  // A report that is joined into one piece is wrapped in a list, so it counts as a single line and
  // its whole length shows as the bytes of that line.
  const reports: [name: string, read: () => readonly unknown[]][] = [
    ...billLineKinds.map((kind): [string, () => readonly unknown[]] => [
      `statement of ${kind}`,
      () => [joinParts(billLineStatement(database, year, { kind }))],
    ]),
    ['register of sales', () => [joinParts(salesRegister(database, year, {}))]],
    ['register of purchases', () => purchaseRegister(database, year)],
    [
      'sales of all representatives',
      () => [joinParts(representativeSales(database, year, { companies: [], products: [] }))],
    ],
  ];
  for (const [name, read] of reports) {
    let length = 0;
    let lines = 0;
    // Writing rows out as JSON belongs to the span, since a joined report has done that work by
    // the time it returns.
    const span = median(() => {
      const rows = read();
      lines = rows.length;
      length = rows[0] instanceof Uint8Array ? rows[0].length : JSON.stringify(rows).length;
    });
    const figure = (ms: number) => `${ms.toFixed(0)} ms`.padStart(9);
    // An empty report would otherwise divide by zero.
    const bytes = lines ? Math.round(length / lines) : 0;
    console.log(
      `${name.padEnd(34)}${figure(span)}${figure(bound)}${String(lines).padStart(9)} lines of ${bytes} bytes`,
    );
  }
  database.close();
}

function median(work: () => unknown, times = 5): number {
  const spans = Array.from({ length: times }, () => {
    const start = performance.now();
    work();
    return performance.now() - start;
  });
  // Sorted as numbers, since the default order compares text and puts 10 before 9. Of 5 spans the
  // one at index 2 counts, so a single slow run doesn't show.
  return spans.sort((a, b) => a - b)[Math.floor(times / 2)] ?? 0;
}
