import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { OutwardBillBody } from '@zarvo/native-contract/books/bills/bills';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { openReadOnly, openWritable } from '@zarvo/service/database';
import { AREAS } from '../../engine/src/areas';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { answeringBooks } from '../../engine/testing/answering-books';
import { BillPage } from '../../engine/testing/bill-page';
import { launchEngine } from '../../engine/testing/launch-engine';
import { addressOf, REPORTS, signOf } from '../all-reports';
import { launchPages } from '../launch-pages';

// Every report of the catalogue with a full shop's year, the slowest first: how long whoever opens it in a new tab waits
// after the shop's last sale. What the list of reports takes is what a tab takes by itself.

const BUDGET_MS = 500;
/** A report that takes longer is told as taking this long, and the next one has its turn. */
const PATIENCE_MS = 20_000;

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
console.log('Making the books of a large shop…\n');
const sale = await makeSale(join(folder, 'data.db'));
const books = openReadOnly(join(folder, 'data.db'));
const reports = REPORTS.map(report => [addressOf(report, books), signOf(report)] as const);
books.close();
const engine = await launchEngine({ folder });
const context = await launchPages(engine);
try {
  const page = await context.newPage();
  const open = async (address: string, sign: string) => {
    await saveSale();
    await page.goto(PAGE_ORIGIN + address, { waitUntil: 'commit' });
    const find = (wanted: string) => document.querySelector(wanted) && performance.now();
    const shown = page.waitForFunction(find, sign, { timeout: PATIENCE_MS });
    return shown.then(
      handle => handle.jsonValue().then(Number),
      () => PATIENCE_MS,
    );
  };
  const list = ['/reports', '[href*="trial-balance"]'] as const;
  await open(...list);
  const tab = await open(...list);
  const found: [address: string, ms: number][] = [];
  for (const [address, sign] of reports) {
    const openReport = () => open(address, sign);
    const first = await openReport();
    // A late report is opened once more: another program may have held up one of the two, hardly both.
    const isLate = first > BUDGET_MS && first < PATIENCE_MS;
    found.push([address, isLate ? Math.min(first, await openReport()) : first]);
  }
  console.log(`${tab.toFixed(0).padStart(6)} ms  the list of reports`);
  for (const [address, ms] of found.sort(([, a], [, b]) => b - a)) {
    console.log(`${ms.toFixed(0).padStart(6)} ms  ${ms > BUDGET_MS ? 'too long  ' : ''}${address}`);
  }
} finally {
  await context.browser()?.close();
  await engine.stop();
  rmSync(folder, { recursive: true, maxRetries: 5 });
}

/** Makes the books, and a bill that can be saved in them any number of times. */
async function makeSale(file: string): Promise<OutwardBillBody> {
  const { masters, random } = makeSampleBooks(file, FULL_YEAR);
  const database = openWritable(file);
  const page = new BillPage(answeringBooks(database, AREAS), masters, random);
  const bill = await page.plainBill('SIN', '2026-03-31', 1);
  database.close();
  return page.outwardBody(bill);
}

/** Nearly every report is read from what a sale changes, so no earlier answer of the engine holds any more. */
async function saveSale(): Promise<void> {
  const headers = { 'x-zarvo-request-id': crypto.randomUUID() };
  const { status, body } = await engine.call('POST', '/api/zarvo/outward-invoice', sale, headers);
  if (status >= 400) throw new Error(`The sale wasn't saved: ${JSON.stringify(body)}`);
}
