/*
 * Checks the finished build in `dist/ui`, not the sources. `builtPages` reads that folder as the
 * module loads, so a build must have run before. One test adds up compressed file sizes; the other
 * serves the same files to a real browser and watches its first frames.
 */
import { gzipSync } from 'node:zlib';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { chromium } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import { findBrowser } from '../../desktop/src/platform/find-browser.mjs';
import { builtPages } from './built-pages';

const FIRST_LOAD_LIMIT_KB = 300;
const fileAt = builtPages();

test('what every tab starts with stays small: the page, its scripts and its styles with the font', async () => {
  const document = String(fileAt('/').body);
  // The page names its files under `/assets/`, and the set counts a file named twice once. If the
  // pattern matched nothing, the sum would pass with the page alone, hence the check for more than
  // three sizes.
  const files = ['/', ...new Set(document.match(/\/assets\/[\w.-]+/g))];
  const sizes = files.map(file => gzipSync(fileAt(file).body).length);
  expect(sizes.length).toBeGreaterThan(3);
  expect(sizes.reduce((sum, size) => sum + size) / 1000).toBeLessThan(FIRST_LOAD_LIMIT_KB);
});

test('a page has its colours and text size in its first frame, then its screen', async () => {
  const browser = await chromium.launch({ executablePath: findBrowser() ?? '' });
  onTestFinished(() => browser.close());
  const page = await browser.newPage();
  const errors: unknown[] = [];
  page.on('pageerror', error => errors.push(error));
  await page.route(`${PAGE_ORIGIN}/**`, route =>
    route.fulfill(fileAt(new URL(route.request().url()).pathname)),
  );
  // Runs before the page's own scripts, so the stored theme and text size are there for the first
  // frame.
  await page.addInitScript(() => {
    localStorage.setItem('zarvo-theme', 'turquoise');
    localStorage.setItem('zarvo-text-size', 'huge');
    const frames: unknown[] = [];
    Object.assign(window, { frames_: frames });
    const note = () => {
      const { dataset, style } = document.documentElement;
      const text = document.body?.textContent.trim();
      // On a busy computer a frame may come in the middle of the document.
      if (text || document.readyState !== 'loading') frames.push([dataset.theme, style.fontSize, text]);
      if (frames.length < 3) requestAnimationFrame(note);
    };
    requestAnimationFrame(note);
  });
  await page.goto(`${PAGE_ORIGIN}/stock/items`);
  await page.getByRole('heading', { name: 'Sign in to Zarvo' }).waitFor();
  const frames = await page.evaluate(() => Reflect.get(window, 'frames_'));
  expect(frames[0]).toEqual(['turquoise', '225%', 'Opening Zarvo']);
  expect(errors).toEqual([]);
});
