import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import type { Page } from 'playwright';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { launchEngine } from '../../engine/testing/launch-engine';
import { launchPages } from '../launch-pages';
import { noteTimes, printTimes, savedAfter } from '../page-times';

// What a day of saves costs a large shop: prices changed in a grid of 5,000 items, alone and beside nine other tabs that
// show long lists, and what is left of 500 saves in the memory of all processes.

const SAVE_BUDGET_MS = 150;
const TIMED_SAVES = 15;
/**
 * So many saves come before the memory is measured: until then the engine's threads still grow to the size that they
 * keep.
 */
const FIRST_SAVES = 100;
const SAVES_A_DAY = 500;
const YEAR = 'start_date=2025-04-01&end_date=2026-03-31';
const OTHER_TABS = [
  '/accounts',
  '/stock/groups',
  `/reports/special-reports/sales-register?${YEAR}`,
  `/reports/special-reports/purchase-register?${YEAR}`,
  `/reports/stock-reports/purchase-statement?${YEAR}`,
  `/reports/financial-reports/trial-balance?${YEAR}`,
  `/reports/stock-reports/stock-statement?${YEAR}`,
  `/reports/stock-reports/sale-ara?${YEAR}`,
  '/',
];

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
console.log('Making the books of a large shop…\n');
makeSampleBooks(join(folder, 'data.db'), FULL_YEAR);
const engine = await launchEngine({ folder });
const context = await launchPages(engine);
try {
  await context.addInitScript(noteTimes, ' saved.');
  const grid = await open('/stock/items');
  await grid.getByText(/^[\d,]+ items$/).waitFor();
  await grid.getByRole('grid', { name: 'Items' }).focus();
  // The cursor goes from the item's name to its MRP.
  for (let column = 0; column < 7; column += 1) await grid.keyboard.press('ArrowRight');

  const alone = await timeSaves(grid);
  printTimes('From the save key to "saved", one tab', alone, SAVE_BUDGET_MS);
  for (const address of OTHER_TABS) {
    const tab = await open(address);
    // The other tabs are hidden, as the window hides all but one.
    await tab.evaluate(() => Object.defineProperty(document, 'visibilityState', { value: 'hidden' }));
  }
  await grid.bringToFront();
  printTimes('From the save key to "saved", ten tabs', await timeSaves(grid), SAVE_BUDGET_MS);

  const saveUntil = async (count: number, from: number) => {
    for (let save = from; save < count; save += 1) await savePrice(grid, save);
    return memoryMegabytes();
  };
  const early = await saveUntil(FIRST_SAVES, 0);
  const late = await saveUntil(SAVES_A_DAY, FIRST_SAVES);
  for (const [process, megabytes] of Object.entries(late)) {
    const was = early[process]?.toFixed(0);
    console.log(
      `${process.padEnd(44)}${was} MB after ${FIRST_SAVES} saves, ${megabytes.toFixed(0)} MB after ${SAVES_A_DAY}`,
    );
  }
} finally {
  await context.browser()?.close();
  await engine.stop();
  rmSync(folder, { recursive: true, maxRetries: 5 });
}

async function open(address: string): Promise<Page> {
  const page = await context.newPage();
  await page.goto(PAGE_ORIGIN + address);
  await page.waitForLoadState('networkidle');
  return page;
}

async function timeSaves(page: Page): Promise<number[]> {
  const times: number[] = [];
  for (let save = 0; save < TIMED_SAVES; save += 1) {
    times.push(await savePrice(page, save));
    await page.waitForTimeout(500);
  }
  return times;
}

/** Types over a price and goes on to the next; answers how long after the save key the grid says that it is saved. */
async function savePrice(page: Page, save: number): Promise<number> {
  await page.keyboard.type(String(90_000 + save));
  await page.keyboard.press('ArrowDown');
  // The message of the save before must be gone.
  await page.waitForFunction(() => !document.body.textContent.includes(' saved.'));
  await page.evaluate(() => {
    window.pageTimes.savedMs = 0;
  });
  await page.keyboard.press('F3');
  return savedAfter(page);
}

/** The memory of all processes, after they have let go of what nobody needs. */
async function memoryMegabytes(): Promise<Record<string, number>> {
  const resident = execFileSync('ps', ['-o', 'rss=', '-p', String(engine.process.pid)]).toString();
  const memory: Record<string, number> = { 'The engine': Number(resident) / 1024 };
  for (const page of context.pages()) {
    const devtools = await context.newCDPSession(page);
    await devtools.send('HeapProfiler.collectGarbage');
    const { usedSize } = await devtools.send('Runtime.getHeapUsage');
    memory[new URL(page.url()).pathname] = usedSize / 1024 / 1024;
  }
  return memory;
}
