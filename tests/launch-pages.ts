import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { type BrowserContext, chromium } from 'playwright';
import { findBrowser } from '../desktop/src/platform/find-browser.mjs';
import type { RunningEngine } from '../engine/testing/launch-engine';
import { builtPages, type PageFile } from '../pages/testing/built-pages';
import { openYear } from '../pages/testing/open-year';

/** Opens the application as it is built for users, with the engine's year open in every tab. */
export async function launchPages(
  engine: RunningEngine,
  args: string[] = [],
  mode?: LedgerSession['mode'],
): Promise<BrowserContext> {
  const port = await servePages(builtPages());
  const browser = await chromium.launch({
    executablePath: findBrowser() ?? '',
    args: [
      `--host-resolver-rules=MAP ${new URL(PAGE_ORIGIN).hostname} 127.0.0.1:${port}`,
      // The pages may reach this computer's own services, as the window lets them.
      '--disable-features=LocalNetworkAccessChecks',
      ...args,
    ],
  });
  const context = await browser.newContext({ viewport: { width: 1280, height: 800 } });
  const headers = { 'X-Zarvo-Runtime-Secret': engine.secret };
  await context.addInitScript(openYear, { apiBaseUrl: engine.origin, headers, mode });
  return context;
}

/**
 * Serves the pages, and answers the port. Playwright could answer the browser's requests itself, but then each call of
 * the books would take the way through this process, too, as none does in the window; a long bill would wait for that.
 */
async function servePages(fileAt: (pathname: string) => PageFile): Promise<number> {
  const server = createServer(({ url = '/' }, answer) => {
    const { contentType, body } = fileAt(new URL(url, PAGE_ORIGIN).pathname);
    answer.writeHead(200, { 'content-type': contentType }).end(body);
  });
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  server.unref();
  return (server.address() as AddressInfo).port;
}
