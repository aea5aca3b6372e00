import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { openReadOnly } from '@zarvo/service/database';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { launchEngine } from '../../engine/testing/launch-engine';
import { addressOf, REPORTS, signOf } from '../all-reports';
import { launchPages } from '../launch-pages';

// Every report of the catalogue with a full shop's year in a new tab, the slowest first. What the list of reports
// takes is what a tab takes by itself.

const BUDGET_MS = 1_000;
/** A report that takes longer is told as taking this long, and the next one has its turn. */
const PATIENCE_MS = 20_000;

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
console.log('Making the books of a large shop…\n');
makeSampleBooks(join(folder, 'data.db'), FULL_YEAR);
const books = openReadOnly(join(folder, 'data.db'));
const reports = REPORTS.map(report => [addressOf(report, books), signOf(report)] as const);
books.close();
const engine = await launchEngine({ folder });
const context = await launchPages(engine);
try {
  const page = await context.newPage();
  const open = async (address: string, sign: string) => {
    // This save makes all earlier answers out of date.
    await engine.call(
      'POST',
      '/api/zarvo/reference-options',
      { kind: 'narration', label: crypto.randomUUID() },
      { 'x-zarvo-request-id': crypto.randomUUID() },
    );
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
    const isLate = first - tab > BUDGET_MS && first < PATIENCE_MS;
    found.push([address, isLate ? Math.min(first, await openReport()) : first]);
  }
  console.log(`${tab.toFixed(0).padStart(6)} ms  the list of reports`);
  for (const [address, ms] of found.sort(([, a], [, b]) => b - a)) {
    console.log(`${ms.toFixed(0).padStart(6)} ms  ${ms - tab > BUDGET_MS ? 'too long  ' : ''}${address}`);
  }
} finally {
  await context.browser()?.close();
  await engine.stop();
  rmSync(folder, { recursive: true, maxRetries: 5 });
}
