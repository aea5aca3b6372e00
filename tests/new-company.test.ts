import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { chromium, type Page } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import { startControlService } from '../control/src/service';
import { temporaryFolder } from '../control/testing/shop';
import { findBrowser } from '../desktop/src/platform/find-browser.mjs';
import { type Computer, closeComputer, openComputer } from '../desktop/testing/computer';
import { buildPages } from '../pages/testing/built-pages';

const HOST_METHODS = [
  'getEnvironment',
  'setSession',
  'getDevice',
  'registerDevice',
  'deviceAction',
  'openLedger',
  'closeLedger',
  'backup',
  'restore',
];

/** Answers a page as the desktop process does, for a single tab. */
function answerHost({ sessions }: Computer, method: string, input: never): Promise<unknown> {
  switch (method) {
    case 'getEnvironment':
      return sessions.getEnvironment();
    case 'setSession':
      return sessions.setSession(input);
    case 'openLedger':
      return sessions.openLedger('tab', input);
    case 'closeLedger':
      return sessions.closeLedger('tab');
    default:
      return sessions.call('tab', method, input);
  }
}

async function openPage(computer: Computer): Promise<Page> {
  const fileAt = await buildPages();
  const browser = await chromium.launch({
    executablePath: findBrowser() ?? '',
    // The window grants its pages the way to this computer's own services.
    args: ['--disable-features=LocalNetworkAccessChecks'],
  });
  onTestFinished(() => browser.close());
  const page = await browser.newPage();
  await page.exposeFunction('askHost', (method: string, input: never) => answerHost(computer, method, input));
  await page.addInitScript(methods => {
    const ask: (method: string, input: unknown) => unknown = Reflect.get(globalThis, 'askHost');
    const listen = () => () => undefined;
    const calls = methods.map(method => [method, (input: unknown) => ask(method, input)]);
    const zarvo = { ...Object.fromEntries(calls), onOperationProgress: listen, onForwardedSave: listen };
    Object.assign(globalThis, { zarvo });
  }, HOST_METHODS);
  await page.route(`${PAGE_ORIGIN}/**`, route =>
    route.fulfill(fileAt(new URL(route.request().url()).pathname)),
  );
  return page;
}

test('a new user creates a company, stands in its books, and is back in them after the next start', async () => {
  const service = await startControlService({
    dataFolder: await temporaryFolder(),
    port: 0,
    pageOrigins: [PAGE_ORIGIN],
  });
  onTestFinished(() => service.close());
  const computer = await openComputer({ controlUrl: service.origin, token: '' });
  onTestFinished(() => closeComputer(computer));
  const page = await openPage(computer);

  await page.goto(PAGE_ORIGIN);
  await page.getByLabel('Email').waitFor();
  await page.keyboard.press('F9');
  const entries = [
    ['Your name', 'Lakshmi'],
    ['Business name', 'Sri Lakshmi Traders'],
    ['Legal name', ''],
    ['GSTIN', '37ABCDE1234F1Z5'],
    ['Place', 'Guntur'],
    ['Email', 'lakshmi@example.in'],
    ['Password', 'a long password'],
  ] as const;
  for (const [label, text] of entries) {
    await expect
      .poll(() => page.getByLabel(label, { exact: true }).evaluate(field => field.matches(':focus')))
      .toBe(true);
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  }
  await page.keyboard.press('F3');
  const company = page.getByRole('button', { name: 'Sri Lakshmi Traders' });
  await company.waitFor({ timeout: 15_000 });
  const session = computer.sessions.getSession('tab');
  expect(session).toMatchObject({ mode: 'managed_primary' });

  await computer.sessions.closeLedger('tab');
  await page.reload();
  await company.waitFor({ timeout: 15_000 });
  expect(computer.sessions.getSession('tab')).toMatchObject({
    mode: 'managed_primary',
    ledgerId: session?.ledgerId,
  });
});
