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
// after the shop's last sale. What the list of reports takes is what a tab takes by itself. Of a long list the rows in
// sight may stand there before those below the screen; then both times are told, and the first one counts.

const BUDGET_MS = 500;
/** A report that takes longer is told as taking this long, and the next one has its turn. */
const PATIENCE_MS = 20_000;
const FRAME_MS = 1_000 / 60;

interface Opened {
  /** When the rows in sight stand there. */
  inSight: number;
  whole: number;
}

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
  const open = async (address: string, sign: string): Promise<Opened> => {
    // The report before it would ask anew for the sale. In a shop it stands in a hidden tab, which asks for nothing.
    await page.goto(`${PAGE_ORIGIN}/reports`);
    await saveSale();
    await page.goto(PAGE_ORIGIN + address, { waitUntil: 'commit' });
    const shown = page.waitForFunction(findReport, sign, { timeout: PATIENCE_MS });
    const opened = await shown.then(
      handle => handle.jsonValue(),
      () => null,
    );
    return opened || { inSight: PATIENCE_MS, whole: PATIENCE_MS };
  };
  const list = ['/reports', '[href*="trial-balance"]'] as const;
  await open(...list);
  const tab = await open(...list);
  const found: (Opened & { address: string })[] = [];
  for (const [address, sign] of reports) {
    const openReport = () => open(address, sign);
    const first = await openReport();
    // A late report is opened once more: another program may have held up one of the two, hardly both.
    const isLate = first.inSight > BUDGET_MS && first.inSight < PATIENCE_MS;
    const again = isLate ? await openReport() : first;
    found.push({ address, ...(again.inSight < first.inSight ? again : first) });
  }
  console.log(`${tab.whole.toFixed(0).padStart(6)} ms  the list of reports`);
  for (const { address, inSight, whole } of found.sort((a, b) => b.inSight - a.inSight)) {
    const isBegun = whole - inSight > FRAME_MS;
    const notes = [inSight > BUDGET_MS && 'too long', isBegun && `whole after ${whole.toFixed(0)} ms`];
    console.log([`${inSight.toFixed(0).padStart(6)} ms`, ...notes.filter(Boolean), address].join('  '));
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

/** Looks in the page, frame by frame, for a report that is whole, and notes when its first rows came. */
function findReport(sign: string): Opened | null {
  const now = performance.now();
  if (document.querySelector('[role$=grid] [data-index]')) performance.mark('rows');
  const [rows] = performance.getEntriesByName('rows');
  return document.querySelector(sign) && { inSight: rows?.startTime ?? now, whole: now };
}
