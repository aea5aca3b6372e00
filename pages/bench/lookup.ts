import { chromium } from 'playwright';
import { openTestPage } from '../testing/open-test-page';

// Ten keys a second into a lookup over 10,000 accounts, each timed until its ranked matches stand on screen.

const BUDGET_MS = 16;
const ROUNDS = 5;
const KEY_PAUSE_MS = 100;

const browser = await chromium.launch({
  executablePath: process.env.ZARVO_BROWSER_BIN ?? '',
  // Frames as soon as they are ready: waiting for the screen's next turn would hide what the work takes.
  args: ['--disable-frame-rate-limit', '--disable-gpu-vsync'],
});
try {
  const page = await openTestPage(browser, 'lookup-page.tsx');
  const input = page.getByRole('combobox');
  for (let round = 0; round < ROUNDS; round += 1) {
    for (const query of await page.evaluate(() => window.lookupBench.queries)) {
      await input.focus();
      await input.pressSequentially(query, { delay: KEY_PAUSE_MS });
      await page.keyboard.press('Escape');
    }
  }
  const times = [...(await page.evaluate(() => window.lookupBench.keyTimesMs))].sort((a, b) => a - b);
  const share = (part: number) => (times[Math.floor(times.length * part)] ?? 0).toFixed(1);
  console.log(
    `Key press to matches among 10,000, median  ${share(0.5)} ms  (of ${BUDGET_MS} ms, ${times.length} keys)`,
  );
  console.log(
    `Key press to matches among 10,000, slowest of twenty  ${share(0.95)} ms  (of ${BUDGET_MS} ms)`,
  );
} finally {
  await browser.close();
}
