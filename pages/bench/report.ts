import { chromium } from 'playwright';
import { openTestPage } from '../testing/open-test-page';

// A report of 100,000 rows on the common shell: from the answer, a key or a click until the frame is drawn.

const ROUNDS = 30;
const SORT_ROUNDS = 6;

const browser = await chromium.launch({
  executablePath: process.env.ZARVO_BROWSER_BIN ?? '',
  // Frames as soon as they are ready: waiting for the screen's next turn would hide what the work takes.
  args: ['--disable-frame-rate-limit', '--disable-gpu-vsync', '--enable-precise-memory-info'],
});
try {
  const page = await openTestPage(browser, 'report-page.tsx');
  await page.getByRole('grid').waitFor();

  // The page has only just made up its rows, and is still busy with that.
  await page.evaluate(() => new Promise(resolve => requestIdleCallback(resolve)));
  const answerMs = await page.evaluate(() => window.reportBench.timeToFrameMs(window.reportBench.answer));
  print('From the answer to the first rows', answerMs, 100);

  const keyTimes = await page.evaluate(async rounds => {
    const grid = document.querySelector<HTMLElement>('[role$=grid]');
    grid?.focus();
    const times: number[] = [];
    for (const key of ['ArrowDown', 'PageDown', 'F2']) {
      for (let round = 0; round < rounds; round += 1) {
        const press = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
        times.push(await window.reportBench.timeToFrameMs(() => grid?.dispatchEvent(press)));
      }
    }
    return times;
  }, ROUNDS);
  print('A key: next row, next page, mark; median', share(keyTimes, 0.5), 16);
  print('A key, slowest of twenty', share(keyTimes, 0.95), 16);

  const scrollTimes = await page.evaluate(async rounds => {
    const box = document.querySelector('[role$=grid]')?.parentElement;
    const times: number[] = [];
    for (let round = 0; round < rounds; round += 1) {
      times.push(await window.reportBench.timeToFrameMs(() => box?.scrollBy(0, box.clientHeight)));
    }
    return times;
  }, ROUNDS);
  print('A scrolled page, median', share(scrollTimes, 0.5), 16);
  print('A scrolled page, slowest of twenty', share(scrollTimes, 0.95), 16);

  for (const [title, budget] of [
    ['Value', 150],
    ['Item', 400],
  ] as const) {
    const header = page.getByRole('button', { name: title });
    const times: number[] = [];
    for (let round = 0; round < SORT_ROUNDS; round += 1) {
      times.push(
        await header.evaluate(button =>
          window.reportBench.timeToFrameMs(() => button instanceof HTMLElement && button.click()),
        ),
      );
    }
    print(`Sorted by ${title}, median`, share(times, 0.5), budget);
  }

  const client = await page.context().newCDPSession(page);
  await client.send('HeapProfiler.collectGarbage');
  const { usedSize } = await client.send('Runtime.getHeapUsage');
  console.log(`Memory of the page: ${(usedSize / 1e6).toFixed(0)} MB (at most 300 MB)`);
} finally {
  await browser.close();
}

function share(times: readonly number[], part: number): number {
  return [...times].sort((a, b) => a - b)[Math.floor(times.length * part)] ?? 0;
}

function print(what: string, timeMs: number, budgetMs: number): void {
  console.log(`${what}: ${timeMs.toFixed(1)} ms (at most ${budgetMs} ms)`);
}
