import { rmSync } from 'node:fs';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { launchEngine } from '../engine/testing/launch-engine';
import { launchPages } from './launch-pages';
import { printTimes } from './page-times';

const ROUNDS = 6;

export type TimedReport = [name: string, address: string, budgetMs: number];

/** Times each report of the year in this folder, from a changed choice until its rows stand there; then removes it. */
export async function timeReports(folder: string, reports: readonly TimedReport[]): Promise<void> {
  const engine = await launchEngine({ folder });
  const context = await launchPages(engine);
  try {
    const page = await context.newPage();
    for (const [name, choices, budgetMs] of reports) {
      const address = `${choices}&start_date=2025-04-01`;
      await page.goto(`${PAGE_ORIGIN}${address}&end_date=2026-03-31`);
      await page.locator('[role$=grid][aria-busy=false] [role=row]').first().waitFor();
      await page.waitForLoadState('networkidle');
      const times: RowTimes[] = [];
      // Each round has another last day, since the engine keeps the answers that it gave.
      for (let round = 1; round <= ROUNDS; round += 1) {
        times.push(await page.evaluate(timeToRows, `${address}&end_date=2026-03-${31 - round}`));
      }
      printTimes(
        name,
        times.map(({ wholeMs }) => wholeMs),
        budgetMs,
      );
      const begun = times.flatMap(({ firstMs }) => firstMs ?? []);
      if (begun.length) printTimes('  its first rows', begun, budgetMs);
    }
  } finally {
    await context.browser()?.close();
    await engine.stop();
    rmSync(folder, { recursive: true, maxRetries: 5 });
  }
}

interface RowTimes {
  wholeMs: number;
  /** The time to the first rows, where these come before the whole. */
  firstMs: number | undefined;
}

/** Runs in the page: from changed choices until the list has its new lines. */
async function timeToRows(address: string): Promise<RowTimes> {
  const frame = () => new Promise(requestAnimationFrame);
  const isBusy = () => document.querySelector('[role$=grid]')?.getAttribute('aria-busy') === 'true';
  const hasBegun = () => document.querySelector('main')?.textContent?.includes('Loading the rest…');
  const start = performance.now();
  let firstMs: number | undefined;
  history.pushState({}, '', address);
  while (!isBusy()) await frame();
  while (isBusy()) {
    if (firstMs === undefined && hasBegun()) firstMs = performance.now() - start;
    await frame();
  }
  return { wholeMs: performance.now() - start, firstMs };
}
