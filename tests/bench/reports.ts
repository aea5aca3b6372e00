import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { openReadOnly } from '@zarvo/service/database';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { launchEngine } from '../../engine/testing/launch-engine';
import { addressOf, REPORTS } from '../all-reports';
import { launchPages } from '../launch-pages';

// Every report of the catalogue with a full shop's year in a new tab, the slowest first. What the list of reports
// takes is what a tab takes by itself.

const BUDGET_MS = 1_000;
const OPENINGS = 2;

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
console.log('Making the books of a large shop…\n');
makeSampleBooks(join(folder, 'data.db'), FULL_YEAR);
const books = openReadOnly(join(folder, 'data.db'));
const addresses = REPORTS.map(report => addressOf(report, books));
books.close();
const engine = await launchEngine({ folder });
const context = await launchPages(engine);
try {
  const page = await context.newPage();
  const least = async (address: string, sign: string) => {
    const times: number[] = [];
    for (let opening = 0; opening < OPENINGS; opening += 1) {
      // After a save no answer of before counts any more.
      await engine.call(
        'POST',
        '/api/zarvo/reference-options',
        { kind: 'narration', label: `${address} ${opening}` },
        { 'x-zarvo-request-id': crypto.randomUUID() },
      );
      await page.goto(PAGE_ORIGIN + address, { waitUntil: 'commit' });
      const shown = await page.waitForFunction(
        wanted => document.querySelector(wanted) && performance.now(),
        sign,
      );
      times.push(Number(await shown.jsonValue()));
    }
    return Math.min(...times);
  };
  const tab = await least('/reports', '[href*="trial-balance"]');
  const found: [address: string, ms: number][] = [];
  for (const address of addresses)
    found.push([address, await least(address, '[role$=grid][aria-busy=false]')]);
  console.log(`${tab.toFixed(0).padStart(6)} ms  the list of reports`);
  for (const [address, ms] of found.sort(([, a], [, b]) => b - a)) {
    console.log(`${ms.toFixed(0).padStart(6)} ms  ${ms - tab > BUDGET_MS ? 'too long  ' : ''}${address}`);
  }
} finally {
  await context.browser()?.close();
  await engine.stop();
  rmSync(folder, { recursive: true, maxRetries: 5 });
}
