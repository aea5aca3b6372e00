import type { Page } from 'playwright';

// What a key and a save take on the whole screen, for the benches.

declare global {
  interface Window {
    pageTimes: { readonly keysMs: number[]; savedMs: number };
  }
}

/**
 * Runs in the page, where waiting from outside would add its own time: `context.addInitScript(noteTimes, 'Bill saved')`
 * also notes how long after the last key this text stands there.
 */
export function noteTimes(savedText: string): void {
  const times = { keysMs: [] as number[], savedMs: 0 };
  window.pageTimes = times;
  const frameEnd = new MessageChannel();
  let pressedAt = 0;
  const press = (event: KeyboardEvent) => {
    pressedAt = event.timeStamp;
    requestAnimationFrame(() => frameEnd.port2.postMessage(null));
  };
  window.addEventListener('keydown', press, { capture: true });
  // A message sent within a frame arrives once the frame has been drawn.
  frameEnd.port1.onmessage = () => times.keysMs.push(performance.now() - pressedAt);
  new MutationObserver(() => {
    if (times.savedMs || !document.body?.textContent?.includes(savedText)) return;
    times.savedMs = performance.now() - pressedAt;
  }).observe(document, { childList: true, subtree: true, characterData: true });
}

export async function timeKeys(
  page: Page,
  what: string,
  keys: readonly string[],
  budgetMs: number,
): Promise<void> {
  await page.waitForTimeout(300);
  await page.evaluate(() => window.pageTimes.keysMs.splice(0));
  for (const key of keys) await page.keyboard.press(key, { delay: 30 });
  printTimes(what, await page.evaluate(() => window.pageTimes.keysMs.splice(0)), budgetMs);
}

/** How long it took from the save key, which was the last one, to the text that tells of the save. */
export async function savedAfter(page: Page): Promise<number> {
  const handle = await page.waitForFunction(() => window.pageTimes.savedMs);
  return Number(await handle.jsonValue());
}

export function printTimes(what: string, times: readonly number[], budgetMs: number): void {
  const sorted = [...times].sort((a, b) => a - b);
  const at = (share: number) =>
    `${(sorted[Math.floor((sorted.length - 1) * share)] ?? 0).toFixed(1)} ms`.padStart(10);
  console.log(
    `${what.padEnd(44)}${at(0)} least${at(0.5)} median${at(0.95)} slowest of twenty   wanted below ${budgetMs} ms`,
  );
}
