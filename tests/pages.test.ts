/*
 * Runs a small page in a real browser against a control service and an engine started for the
 * test. esbuild bundles the page in memory and a browser route serves it under PAGE_ORIGIN, so no
 * web server is involved. Two tabs share one browser context and the setup given to it; a change
 * made in the first has to reach the heading of both. The engine is killed for the last step, so
 * nothing that needs it can come after.
 */
import { fileURLToPath } from 'node:url';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { build } from 'esbuild';
import { type BrowserContext, chromium, type Page } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import { NEW_COMPANY, openShop, PASSWORD } from '../control/testing/shop';
import { findBrowser } from '../desktop/src/platform/find-browser.mjs';
import { startEngine } from '../engine/testing/test-engine';
import type { SmallPageSetup } from '../pages/testing/small-page-setup';

const PIN = '2468';

async function bundleSmallPage(): Promise<string> {
  // With `write: false` the bundle stays in memory. `import.meta.env` becomes an empty object, so
  // that reading a variable from it gives undefined instead of throwing.
  const { outputFiles } = await build({
    entryPoints: [fileURLToPath(new URL('../pages/testing/small-page.tsx', import.meta.url))],
    alias: { '~': fileURLToPath(new URL('../pages', import.meta.url)) },
    define: { 'import.meta.env': '{}' },
    bundle: true,
    write: false,
    jsx: 'automatic',
  });
  return outputFiles.map(file => file.text).join('');
}

async function openBrowser(setup: SmallPageSetup): Promise<BrowserContext> {
  const browser = await chromium.launch({
    executablePath: findBrowser() ?? '',
    // The window grants its pages the way to this computer's own services.
    args: ['--disable-features=LocalNetworkAccessChecks'],
  });
  // Registered before the bundle is built, so that the browser also closes when the build fails.
  onTestFinished(() => browser.close());
  const context = await browser.newContext();
  const script = await bundleSmallPage();
  // An init script runs before a page's own scripts, so both globals are there when `/page.js`
  // starts. The setup is serialised on its way into the page and must stay plain data.
  await context.addInitScript(given => Object.assign(globalThis, { smallPage: given, zarvoTabs: {} }), setup);
  await context.route(`${PAGE_ORIGIN}/**`, route =>
    route.request().url().endsWith('.js')
      ? route.fulfill({ contentType: 'text/javascript', body: script })
      : route.fulfill({ contentType: 'text/html', body: '<body><script src="/page.js"></script></body>' }),
  );
  return context;
}

/**
 * Reads the heading again until the matcher that follows holds. The call therefore has to be
 * awaited, and the page may have just one heading.
 */
const headingOf = (page: Page) => expect.poll(() => page.getByRole('heading').textContent());

test('a page signs in, shows the open year, and changes it under the admin PIN for every other page', async () => {
  const [control, engine] = await Promise.all([openShop({ pageOrigins: [PAGE_ORIGIN] }), startEngine()]);
  await engine.call('PUT', '/api/zarvo/admin-lock', { pin: PIN, current: '' });
  const context = await openBrowser({
    controlOrigin: control.origin,
    email: NEW_COMPANY.email,
    password: PASSWORD,
    pin: PIN,
    session: {
      apiBaseUrl: engine.origin,
      headers: { 'X-Zarvo-Runtime-Secret': engine.secret },
      mode: 'managed_primary',
      storeId: 'store',
      ledgerId: 'year',
    },
  });
  const first = await context.newPage();
  const second = await context.newPage();
  for (const page of [first, second]) {
    await page.goto(PAGE_ORIGIN);
    await page.getByRole('button', { name: 'Sign in' }).click();
    await headingOf(page).toBe('Sri Lakshmi Traders, Guntur, 26-27');
  }
  expect(await first.getByRole('status').textContent()).toBe(`Signed in for ${NEW_COMPANY.store.trade_name}`);

  const ids: (string | undefined)[] = [];
  // Listens before the click, so that the first PUT is not missed.
  first.on('request', request => {
    if (request.method() === 'PUT') ids.push(request.headers()['x-zarvo-request-id']);
  });
  await first.getByRole('button', { name: 'Move' }).click();
  for (const page of [first, second]) await headingOf(page).toBe('Sri Lakshmi Traders, Tenali, 26-27');
  // Holds for exactly two PUTs under one request id: a single PUT fails by its length, a second
  // one with a new id by its value.
  expect(ids).toEqual([ids[0], ids[0]]);

  await first.getByRole('button', { name: 'Change GSTIN' }).click();
  await expect
    .poll(() => first.getByRole('status').textContent())
    .toContain('The company name and GSTIN identify these books and cannot be changed here.');

  // Awaited before the click, so that the change meets an engine that is gone.
  await engine.kill();
  await first.getByRole('button', { name: 'Move' }).click();
  await expect
    .poll(() => first.getByRole('status').textContent())
    .toBe("Zarvo doesn't answer. Close it, open it again and look whether this was saved.");
});
