import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import type { Page } from 'playwright';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { launchEngine } from '../../engine/testing/launch-engine';
import { launchPages } from '../launch-pages';

// The year's longest lists while somebody types into Find: the longest task of the page, for which a key would wait. Only
// the time counts that the task had the processor.

const BUDGET_MS = 50;
/** What stands in Find after each key. */
const TYPED = ['r', 'ra', 'rav', 'ravi', 'rav', 'ra', 'r', ''];
const LISTS = {
  'All Bills': '/transactions/invoices?invoice_types=',
  'All Vouchers': '/transactions/accounting/vouchers?voucher_type=',
  'Register of sales': '/reports/special-reports/sales-register?pay=',
  'Sales day by day': '/reports/stock-reports/sale-ara?type=SIN',
  'Sales line by line': '/reports/stock-reports/sales-statement?group=&summary=false',
};

/** As the browser's traces tell it, in microseconds. */
interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  dur?: number;
  /** The part of the duration that the thread had the processor; not every system tells it. */
  tdur?: number;
  args: { name?: string };
}

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
console.log('Making the books of a large shop…\n');
makeSampleBooks(join(folder, 'data.db'), FULL_YEAR);
const engine = await launchEngine({ folder });
const context = await launchPages(engine);
try {
  for (const [name, address] of Object.entries(LISTS)) {
    const page = await context.newPage();
    await page.goto(`${PAGE_ORIGIN}${address}&start_date=2025-04-01&end_date=2026-03-31`);
    await page.locator('[role$=grid][aria-busy=false] [role=row]').first().waitFor();
    await page.waitForLoadState('networkidle');
    await page.getByLabel('Find', { exact: true }).focus();
    const longestMs = await longestTaskMs(page, async () => {
      for (const text of TYPED) await changeFind(page, text);
    });
    console.log(`${name.padEnd(24)}${longestMs.toFixed(1).padStart(6)} ms   wanted below ${BUDGET_MS} ms`);
    await page.close();
  }
} finally {
  await context.browser()?.close();
  await engine.stop();
  rmSync(folder, { recursive: true, maxRetries: 5 });
}

/** Types or deletes the last letter, and waits until the list shows what is then sought. */
async function changeFind(page: Page, text: string): Promise<void> {
  const before = await page.getByLabel('Find', { exact: true }).inputValue();
  await page.keyboard.press(text.length > before.length ? text.slice(-1) : 'Backspace');
  await page.waitForURL(({ searchParams }) => (searchParams.get('q') ?? '') === text);
  await page.locator('[role$=grid][aria-busy=false]').waitFor();
  await page.evaluate(() => new Promise(resolve => requestIdleCallback(resolve)));
}

async function longestTaskMs(page: Page, work: () => Promise<void>): Promise<number> {
  const browser = context.browser();
  await browser?.startTracing(page, { categories: ['disabled-by-default-devtools.timeline'] });
  await work();
  const trace = String(await browser?.stopTracing());
  const { traceEvents }: { traceEvents: TraceEvent[] } = JSON.parse(trace);
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`;
  const pages = new Set(traceEvents.filter(({ args }) => args.name === 'CrRendererMain').map(threadOf));
  const tasks = traceEvents.filter(event => event.name === 'RunTask' && pages.has(threadOf(event)));
  return Math.max(...tasks.map(({ dur = 0, tdur = dur }) => tdur)) / 1000;
}
