import { createServer } from 'node:http';
import { gzipSync } from 'node:zlib';
import { type Browser, chromium, type Page } from 'playwright';
import { builtPages } from '../testing/built-pages';
import { openYear } from '../testing/open-year';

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
  const bytes = await bytesOf(browser);
  const first = await frameMs(browser, '/');
  const empty = await frameMs(browser, '/empty');
  print('First page with scripts, styles and font, compressed', bytes / 1000, SIZE_BUDGET_KB, 'kB');
  print('From load to visible frame, median', first, FRAME_BUDGET_MS, 'ms');
  console.log(`The same for an empty page: ${empty.toFixed(0)} ms`);
} finally {
  await browser.close();
  server.close();
}

/** The median. */
async function frameMs(browser: Browser, path: string): Promise<number> {
  const times = [];
  for (let load = 0; load < LOADS; load += 1) {
    const page = await openPage(browser);
    times.push(await loadPage(page, path));
    await page.context().close();
  }
  return times.sort((a, b) => a - b)[(LOADS - 1) / 2] ?? 0;
}

/** What the frame asked for; files that come later belong to its screen. */
async function bytesOf(browser: Browser): Promise<number> {
  const page = await openPage(browser);
  const frame = await loadPage(page, '/');
  const wanted = await page.evaluate(
    time =>
      performance.getEntriesByType('resource').flatMap(file => (file.startTime < time ? file.name : [])),
    frame,
  );
  await page.context().close();
  const files = [page.url(), ...wanted]
    .map(url => new URL(url).pathname)
    .filter(path => !path.startsWith('/api/'));
  const sizes = files.map(path => gzipSync(fileAt(path).body).length);
  return sizes.reduce((sum, size) => sum + size, 0);
}

/** In a new profile each time, so that nothing comes from the browser's cache. */
async function openPage(browser: Browser): Promise<Page> {
  const context = await browser.newContext();
  const page = await context.newPage();
  await page.addInitScript(noteFrame);
  // These books answer nothing, which the frame needn't wait for.
  await page.addInitScript(openYear, { apiBaseUrl: origin, headers: {} });
  return page;
}

async function loadPage(page: Page, path: string): Promise<number> {
  await page.goto(origin + path);
  const frame = await page.waitForFunction(() => performance.getEntriesByName('frame-drawn')[0]?.startTime);
  return Number(await frame.jsonValue());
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
