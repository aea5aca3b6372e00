import { createServer } from 'node:http';
import { gzipSync } from 'node:zlib';
import { type Browser, chromium } from 'playwright';
import { builtPages } from '../testing/built-pages';

// What a tab loads before its first screen, and how long it takes until its frame stands.

const SIZE_BUDGET_KB = 300;
const FRAME_BUDGET_MS = 300;
const LOADS = 9;

const fileAt = builtPages();
/** What this computer and its browser need for any page at all. */
const EMPTY_PAGE = { contentType: 'text/html', body: '<!doctype html><main id="main-content">Ready</main>' };
const server = createServer(({ url = '/' }, response) => {
  const { contentType, body } = url === '/empty' ? EMPTY_PAGE : fileAt(new URL(url, 'http://pages').pathname);
  response.writeHead(200, { 'Content-Type': contentType }).end(body);
});
await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
const address = server.address();
const origin = `http://127.0.0.1:${typeof address === 'object' && address?.port}`;

const browser = await chromium.launch({ executablePath: process.env.ZARVO_BROWSER_BIN ?? '' });
try {
  const first = await loadOften(browser, '/');
  const empty = await loadOften(browser, '/empty');
  print('First page with scripts, styles and font, compressed', first.bytes / 1000, SIZE_BUDGET_KB, 'kB');
  print('From load to visible frame, median', first.frameMs, FRAME_BUDGET_MS, 'ms');
  console.log(`The same for an empty page: ${empty.frameMs.toFixed(0)} ms`);
} finally {
  await browser.close();
  server.close();
}

/** The load that took the median time. */
async function loadOften(browser: Browser, path: string) {
  const loads = [];
  for (let load = 0; load < LOADS; load += 1) loads.push(await loadPage(browser, path));
  loads.sort((a, b) => a.frameMs - b.frameMs);
  return loads[(LOADS - 1) / 2] ?? { frameMs: 0, bytes: 0 };
}

/** In a new profile each time, so that nothing comes from the browser's cache. */
async function loadPage(browser: Browser, path: string) {
  const context = await browser.newContext();
  const page = await context.newPage();
  await page.addInitScript(noteFrame);
  const files: Promise<number>[] = [];
  page.on('response', response => {
    files.push(response.body().then(body => gzipSync(body).length));
  });
  await page.goto(origin + path);
  const frame = await page.waitForFunction(() => performance.getEntriesByName('frame-drawn')[0]?.startTime);
  const frameMs = Number(await frame.jsonValue());
  // What comes now belongs to the screen in the frame.
  page.removeAllListeners('response');
  const sizes = await Promise.all(files);
  await context.close();
  return { frameMs, bytes: sizes.reduce((sum, size) => sum + size, 0) };
}

/** Runs in the page: waiting for the frame from outside would add its own time. */
function noteFrame() {
  const watch = new MutationObserver(() => {
    if (!document.getElementById('main-content')) return;
    watch.disconnect();
    requestAnimationFrame(() => setTimeout(() => performance.mark('frame-drawn')));
  });
  watch.observe(document, { childList: true, subtree: true });
}

function print(what: string, figure: number, budget: number, unit: string) {
  console.log(`${what}: ${figure.toFixed(0)} ${unit} (at most ${budget} ${unit})`);
}
