import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { type BrowserContext, chromium } from 'playwright';
import { findBrowser } from '../desktop/src/platform/find-browser.mjs';
import type { RunningEngine } from '../engine/testing/launch-engine';
import { builtPages } from '../pages/testing/built-pages';

/** The application as it is built for users, with the engine's year open in every tab. */
export async function launchPages(engine: RunningEngine, args: string[] = []): Promise<BrowserContext> {
  const fileAt = builtPages();
  const browser = await chromium.launch({
    executablePath: findBrowser() ?? '',
    // The window grants its pages the way to this computer's own services.
    args: ['--disable-features=LocalNetworkAccessChecks', ...args],
  });
  const context = await browser.newContext({ viewport: { width: 1280, height: 800 } });
  const session = {
    apiBaseUrl: engine.origin,
    headers: { 'X-Zarvo-Runtime-Secret': engine.secret },
    mode: 'managed_primary',
    storeId: 'store',
    ledgerId: 'year',
  };
  await context.addInitScript(given => {
    const account = { token: 'token', userId: 'user', email: 'lakshmi@example.in' };
    const never = () => () => undefined;
    Object.assign(window, {
      zarvo: {
        getEnvironment: async () => ({}),
        getDevice: async () => null,
        onForwardedSave: never,
        onOperationProgress: never,
      },
      zarvoTabs: {
        getContext: async () => ({ tabId: 'tab', account, session: given }),
        onContext: never,
        update: async () => undefined,
      },
    });
  }, session);
  await context.route(`${PAGE_ORIGIN}/**`, route =>
    route.fulfill(fileAt(new URL(route.request().url()).pathname)),
  );
  return context;
}
