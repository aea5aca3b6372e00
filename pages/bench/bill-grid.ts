import { chromium, type Page } from 'playwright';
import { openTestPage } from '../testing/open-test-page';

// A bill of 300 lines over 5,000 items, typed faster than anybody can, and the time each key takes to its frame.
// What it takes on the whole screen is in tests/bench.

const BUDGET_MS = 16;
const LINES = 300;
const TIMED_LINES = 20;
const FIRST_CODE = 1001;

const browser = await chromium.launch({
  executablePath: process.env.ZARVO_BROWSER_BIN ?? '',
  // Frames as soon as they are ready: waiting for the screen's next turn would hide what the work takes.
  args: ['--disable-frame-rate-limit', '--disable-gpu-vsync'],
});
try {
  const page = await openTestPage(browser, 'bill-grid-page.tsx');
  await page.getByRole('combobox', { name: 'Item, line 1' }).focus();
  const started = performance.now();
  for (let line = 0; line < LINES; line += 1) await typeLine(page, line);
  const seconds = (performance.now() - started) / 1000;
  const typed = await page.evaluate(() => window.billGridBench.typed());
  const expected = Array.from({ length: LINES }, (_, line) => `S${codeOf(line)} ${unitsOf(line)}`);
  const lost = expected.filter((line, index) => typed[index] !== line).length;
  const keys = await page.evaluate(() => window.billGridBench.keyTimesMs.splice(0).length);
  console.log(
    `${LINES} lines, ${(keys / seconds).toFixed(0)} keys a second: ${lost} lines wrong (none allowed)`,
  );

  for (let line = LINES; line < LINES + TIMED_LINES; line += 1) await typeLine(page, line, 20);
  await print(page, `Key press to frame with ${LINES} lines`);
  if (lost) process.exitCode = 1;
} finally {
  await browser.close();
}

function codeOf(line: number): number {
  return FIRST_CODE + line * 4 + (line % 3);
}

function unitsOf(line: number): number {
  return 1 + (line % 17);
}

/** By its code, then on to the units past the cases of those items that come in some, then to the next line. */
async function typeLine(page: Page, line: number, delay = 0) {
  await page.keyboard.type(`s${codeOf(line)}`, { delay });
  await page.keyboard.press('Enter');
  const cell = await page.evaluate(() => document.activeElement?.getAttribute('data-cell'));
  if (cell === 'cases') await page.keyboard.press('Enter');
  await page.keyboard.type(String(unitsOf(line)), { delay });
  await page.keyboard.press('ArrowDown');
}

async function print(page: Page, what: string) {
  const times = (await page.evaluate(() => window.billGridBench.keyTimesMs.splice(0))).sort((a, b) => a - b);
  const share = (part: number) => (times[Math.floor(times.length * part)] ?? 0).toFixed(1);
  console.log(
    `${what}: median ${share(0.5)} ms, slowest of twenty ${share(0.95)} ms (at most ${BUDGET_MS} ms)`,
  );
}
