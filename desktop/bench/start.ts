/*
 * Compares how soon Zarvo shows its window with how soon the bare browser shows an almost empty
 * page. Rounds take one start of each in turn, and both measure with milliseconds since the epoch,
 * which can be compared between processes. Zarvo's steps come from its launch trace, except for
 * the window's first paint, which traceStart works out. The medians, and their ratio to the
 * browser's own, are only printed.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Frame, Page } from 'playwright';
import { startBrowser } from '../src/platform/browser';
import { watchScreen } from '../testing/open-window';
import { startZarvo } from '../testing/start-zarvo';

// How long the user waits for the window, read from the launch trace, beside what the browser takes for itself.

/** The built process lies in the folder above this file's bundle. */
const MAIN = fileURLToPath(new URL('../main.js', import.meta.url));
const STARTS = 9;
const WANTED_MS = 1_000;
const WANTED_RATIO = 1.5;
const STEPS = {
  'script of the process begins': 'main-start',
  'window in its colours': 'window-painted',
  'browser ready for the pages': 'window-created',
  'first paint of the strip': 'strip-painted',
  'first paint of the page': 'tab-painted',
};

/**
 * The colour matters: a page with nothing but the default background reports no first paint.
 */
const EMPTY_PAGE = '<body bgcolor=teal>';
/**
 * Runs inside the page. Buffered entries are delivered too, so it also resolves when the page was
 * painted before anybody asked.
 */
const FIRST_PAINT = `new Promise(resolve => {
  new PerformanceObserver(list => resolve(performance.timeOrigin + list.getEntries()[0].startTime))
    .observe({ type: 'paint', buffered: true });
})`;

const folder = await mkdtemp(join(tmpdir(), 'zarvo-start-'));
try {
  // The first start doesn't count: it makes the browser's profile, which happens once on a computer.
  await traceStart();
  await browserAloneMs();
  const starts: Map<string, number>[] = [];
  const alone: number[] = [];
  // Taking turns spreads a passing load of the computer over both series, which keeps the ratio
  // fair.
  for (let start = 0; start < STARTS; start += 1) {
    alone.push(await browserAloneMs());
    starts.push(await traceStart());
  }
  const bound = median(alone);
  console.log(`The browser alone, from its start to its first page: ${bound.toFixed(0)} ms`);
  console.log(
    `\nFrom process start, ${STARTS} starts${' '.repeat(10)}median   slowest   × the browser alone`,
  );
  for (const [text, step] of Object.entries(STEPS)) {
    // A step missing from a trace becomes NaN, which then shows as the slowest time instead of
    // going unnoticed.
    const times = starts.map(start => start.get(step) ?? Number.NaN);
    const middle = median(times);
    const figures = [middle, Math.max(...times)].map(time => `${time.toFixed(0)} ms`.padStart(10));
    // A median of 900 ms against 600 ms for the browser alone gives 1.50.
    const ratio = (middle / bound).toFixed(2).padStart(10);
    const wanted = step === 'window-painted' ? `   wanted ${WANTED_RATIO}` : '';
    const limit = step.endsWith('-painted') ? `   (limit ${WANTED_MS} ms)` : '';
    console.log(`${text.padEnd(30)}${figures.join('')}${ratio}${wanted}${limit}`);
  }
} finally {
  await rm(folder, { recursive: true, force: true, maxRetries: 5 });
}

/** Milliseconds from the start of the process to each step. */
async function traceStart(): Promise<Map<string, number>> {
  const zarvo = await startZarvo({ program: MAIN, folder });
  const window = await firstPaint(zarvo.screen);
  const strip = await firstPaint(await zarvo.page('strip'));
  let steps = await zarvo.steps();
  // The trace may lag behind the paints, so it is read again until both steps are in it.
  while (!(steps.has('strip-painted') && steps.has('tab-painted'))) steps = await zarvo.steps();
  zarvo.process.kill('SIGTERM');
  // The next start uses the same folder, so this process must be gone first.
  await zarvo.ended;
  // The trace has no step for the window's own page. The gap between the two paints is applied to
  // the strip's traced time: with the strip at 800 ms and the window painted 150 ms before it, the
  // window gets 650 ms.
  return steps.set('window-painted', (steps.get('strip-painted') ?? 0) + window - strip);
}

async function browserAloneMs(): Promise<number> {
  // Taken before the launch, so that starting the browser's process counts.
  const begin = performance.timeOrigin + performance.now();
  const browser = await startBrowser({
    binary: process.env.ZARVO_BROWSER_BIN ?? '',
    profile: join(folder, 'browser'),
    headless: true,
    arguments: [`--app=data:text/html,${EMPTY_PAGE}`, '--remote-debugging-port=0'],
  });
  const screen = await watchScreen(folder);
  // Waits for the page itself, so that the paint of a document shown before it isn't taken.
  await screen.waitForURL('data:**');
  const painted = await firstPaint(screen);
  await browser.close();
  return painted - begin;
}

/** When a page had its first picture, in milliseconds since the epoch. */
function firstPaint(page: Page | Frame): Promise<number> {
  return page.evaluate(FIRST_PAINT);
}

/**
 * Sorts a copy, so the caller's order stays. Nine times give the one at index 4, an even count
 * gives the upper of the middle two, and an empty list gives NaN.
 */
function median(times: number[]): number {
  return times.toSorted((one, other) => one - other)[Math.floor(times.length / 2)] ?? Number.NaN;
}
