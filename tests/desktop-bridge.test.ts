/*
 * Drives the desktop window through the bridge that its pages call, with a real control service,
 * an engine script and a plain page in place of the application. `openShopWindow` starts these
 * together, `openYear` signs in and opens the year as the main device, and `ask` makes single
 * calls and hands back either the answer or the refusal's sentence. The tests cover refusals,
 * printing and saving, tabs and their sessions, a change of user, and the ways in which the
 * application ends. Many steps depend on the state left by the step before, so their order
 * matters.
 */
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import { join } from 'node:path';
import type { Frame } from 'playwright';
import { expect, onTestFinished, test, vi } from 'vitest';
import { call } from '../control/testing/client';
import { NEW_COMPANY, openService, PASSWORD, signUp } from '../control/testing/shop';
import { makeEngine } from '../desktop/testing/fake-engine';
import { pdfSize } from '../desktop/testing/pdf-size';
import type { Zarvo } from '../desktop/testing/start-zarvo';
import { newComputer, openZarvo } from './open-zarvo';

/** Installs any books at once; its bills print, and its backups fail while there is a file "ill" beside it. */
const ENGINE = `
const { existsSync, mkdirSync, writeFileSync } = require('node:fs');
const isIll = () => existsSync(__dirname + '/ill');
if (command === 'install-config') {
  mkdirSync(config.data_dir, { recursive: true });
  writeFileSync(config.data_dir + '/data.db', '');
  writeFileSync(config.data_dir + '/installation.json', JSON.stringify(config.installation));
} else {
  const server = serve({
    status,
    shutdown: () => setImmediate(() => process.exit()),
    backup: () => ({ dirty: isIll(), failures: 0 }),
  });
  const answer = server.listeners('request')[0];
  server.removeAllListeners('request').on('request', (request, response) => {
    const bill = /print-view\\/(a4|a5)$/.exec(request.url);
    if (bill) response.end('<!doctype html><html data-print-ready="true" data-paper="' + bill[1].toUpperCase() + '">Bill');
    else if (isIll() && request.method === 'POST' && request.url.endsWith('/backup')) {
      response.writeHead(500).end(JSON.stringify({ message: 'The disk is full.' }));
    } else answer(request, response);
  });
}`;

/** Stands in for the application's pages, wherever it is asked. */
async function servePages(): Promise<string> {
  const server = createServer((_, response) => {
    response
      .setHeader('content-type', 'text/html')
      .end('<!doctype html><title>Page</title><input autofocus>');
  });
  // Port 0 lets the system choose a free one, so windows opened at the same time don't collide.
  // The port is known only once the server listens.
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void server.close());
  const address = server.address();
  return `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}`;
}

async function openShopWindow() {
  // The pages come first, because the service has to be told their origin and the window has to
  // load them.
  const pageOrigin = await servePages();
  const service = await openService({ now: Date.now, pageOrigins: [pageOrigin] });
  const shop = await signUp(service.origin);
  const folder = await newComputer();
  const environment = {
    ZARVO_UI_DEV_URL: pageOrigin,
    ZARVO_CONTROL_URL: service.origin,
    ZARVO_BACKEND_BIN: await makeEngine(folder, ENGINE),
  };
  // The downloads, the data and the "ill" file that the tests use are all looked for under this
  // folder.
  const zarvo = await openZarvo(folder, environment);
  return {
    zarvo,
    folder,
    service,
    shop,
    year: { storeId: shop.store, ledgerId: shop.ledger, mode: 'local' },
  };
}

/** Calls the bridge as a page does: its answer, or the sentence of its refusal. */
async function ask(page: Frame, method: string, ...args: unknown[]) {
  // The method name goes in as code and the arguments as JSON: `ask(page, 'zarvoTabs.move',
  // 'gone', 4)` runs `zarvoTabs.move(...["gone",4])`. An undefined answer becomes null, since JSON
  // has no undefined and the text could not be parsed. A refusal comes back as an ordinary string,
  // so a test that ignores the answer would not notice it.
  const text = await page.evaluate(
    `${method}(...${JSON.stringify(args)}).then(value => value ?? null, error => error.message).then(JSON.stringify)`,
  );
  return JSON.parse(String(text));
}

async function accountOf(origin: string, email: string) {
  // The accounts used here share one password, so the email is enough to sign in.
  const identity = { identity: email, password: PASSWORD };
  const { json } = await call('POST', `${origin}/api/collections/users/auth-with-password`, {}, identity);
  return { token: json.token, userId: json.record.id, email };
}

/** Signs in from the shown tab and makes this computer the shop's main device, with its year open. */
async function openYear({ zarvo, service, shop, year }: Awaited<ReturnType<typeof openShopWindow>>) {
  const page = await zarvo.page('tab');
  const account = await accountOf(service.origin, NEW_COMPANY.email);
  // The account must be set before the device is registered, as the calls that follow act for the
  // signed-in user.
  expect(await ask(page, 'zarvoTabs.setAccount', account)).toBeNull();
  // The spaces around the label are there to be trimmed, as the next line expects.
  const device = await ask(page, 'zarvo.registerDevice', { ...year, label: ' Counter ' });
  expect(device).toEqual({ id: expect.any(String), label: 'Counter' });
  expect(await ask(page, 'zarvo.getDevice', year)).toEqual(device);
  // The service is asked directly and not through the bridge, because the activation has to name
  // the last verified backup of this ledger.
  const { json } = await call('GET', `${shop.storeUrl}/authority`, {
    authorization: `Bearer ${account.token}`,
  });
  const body = { device_id: device.id, ack_backups: { [shop.ledger]: json.last_verified_backup_id } };
  expect(await ask(page, 'zarvo.deviceAction', { ...year, action: 'activate', body })).toMatchObject({
    status: 'active',
  });
  const session = await ask(page, 'zarvo.openLedger', year);
  // The page asks for mode 'local', and on the active main device the session answers with
  // 'managed_primary'.
  expect(session).toMatchObject({ mode: 'managed_primary' });
  return { page, account, session };
}

test('a page works with its own year through the bridge, and the refusals are sentences', async () => {
  const open = await openShopWindow();
  const { zarvo, folder, year } = open;
  const strip = await zarvo.page('strip');
  // Each entry holds the page that asks, the method, its arguments and the expected sentence. The
  // same method appears under both pages where the answer depends on who asks.
  const refusals = [
    [strip, 'zarvo.getEnvironment', [], 'Open an accounting tab first'],
    [strip, 'zarvoTabs.setAccount', [null], 'Open an accounting tab first'],
    [strip, 'zarvoTabs.setBar', [{ height: '9' }], 'Invalid tab bar height'],
    [strip, 'zarvoTabs.setBar', [{ height: 40, background: 'red' }], 'Invalid tab bar colours'],
    [strip, 'zarvoTabs.activate', ['gone'], 'This tab is no longer open'],
    [strip, 'zarvoTabs.move', ['gone', 4], 'Invalid tab position'],
    [strip, 'zarvoTabs.navigate', ['up'], 'Invalid navigation action'],
    [strip, 'zarvoTabs.installUpdate', [], 'No update has downloaded yet'],
    [await zarvo.page('tab'), 'zarvoTabs.installUpdate', [], 'Only the tab bar can install an update'],
    [await zarvo.page('tab'), 'zarvoTabs.setBar', [{ height: 40 }], 'Only the tab bar can resize its view'],
    [await zarvo.page('tab'), 'zarvoTabs.create', [{ url: '/api/x' }], 'Invalid tab address'],
    [
      await zarvo.page('tab'),
      'zarvoTabs.create',
      [{ sourceTabId: 'x' }],
      'A tab can only duplicate its own session',
    ],
    [await zarvo.page('tab'), 'zarvoTabs.setAccount', [{ token: '' }], 'Invalid account session'],
    [await zarvo.page('tab'), 'zarvo.setSession', [{ token: 'x' }], 'Use the desktop account session'],
    [await zarvo.page('tab'), 'zarvo.openLedger', [{ storeId: '../x' }], 'Invalid accounting session'],
    [await zarvo.page('tab'), 'zarvo.print', [{}], 'This tab has no available ledger'],
    [await zarvo.page('tab'), 'zarvo.saveFile', [{}], 'This tab has no available ledger'],
  ] as const;
  // Runs before any year is opened, since the sentences about a missing ledger or accounting tab
  // hold only until then.
  for (const [page, method, args, sentence] of refusals) {
    // The method stands in the comparison so that a failure shows which call gave the wrong
    // sentence.
    expect([method, await ask(page, method, ...args)]).toEqual([method, sentence]);
  }

  const { page, account, session } = await openYear(open);
  expect(await ask(page, 'zarvo.getEnvironment')).toMatchObject({ platform: 'desktop' });
  // The same call was refused above for a foreign token; with the tab's own account it is
  // accepted.
  expect(await ask(page, 'zarvo.setSession', account)).toBeNull();
  expect(await ask(page, 'zarvo.printers')).toEqual(expect.any(Array));
  const context = await ask(page, 'zarvoTabs.getContext');
  expect(context).toEqual({ tabId: expect.any(String), account, session });
  // The strip has a context without a tab, and so without account or session.
  expect(await ask(strip, 'zarvoTabs.getContext')).toEqual({ tabId: null });

  const bill = `${session.apiBaseUrl}/api/zarvo/invoice/print-view`;
  const downloads = join(folder, 'Downloads');
  for (const [paper, size] of [
    ['a4', [210, 297]],
    ['a5', [148, 210]],
  ] as const) {
    // Both papers are saved as invoice.pdf, so each is measured before the next one is printed.
    expect(await ask(page, 'zarvo.print', { url: `${bill}/${paper}`, output: 'pdf' })).toBeNull();
    expect(pdfSize(await readFile(join(downloads, 'invoice.pdf')))).toEqual(size);
  }
  const html = '<header>Trial balance</header>';
  expect(await ask(page, 'zarvo.printDocument', { html, title: 'Trial: balance', output: 'pdf' })).toBeNull();
  // File contents cross the bridge as base64 text, because the arguments travel as JSON.
  const data = Buffer.from('a,b').toString('base64');
  expect(await ask(page, 'zarvo.saveFile', { name: 'Sales.csv', data })).toBeNull();
  // The list has one invoice.pdf, so the second print took the place of the first. The colon of
  // the title is gone from the file name. Capitals sort before small letters, which puts
  // invoice.pdf last.
  expect((await readdir(downloads)).toSorted()).toEqual(['Sales.csv', 'Trial balance.pdf', 'invoice.pdf']);
  expect(await readFile(join(downloads, 'Sales.csv'), 'utf8')).toBe('a,b');

  await ask(page, 'zarvoTabs.update', {
    title: `New\n${'x'.repeat(250)}`,
    company: 'Asha Seeds',
    year: '26-27',
  });
  // Asked by the strip with a source tab, the new tab takes over that tab's account and session
  // and becomes the shown one.
  const copy = await ask(strip, 'zarvoTabs.create', { url: '/bills?draft=1', sourceTabId: context.tabId });
  expect(await ask(await zarvo.page('tab'), 'zarvoTabs.getContext')).toEqual({
    tabId: copy,
    account,
    session,
  });
  // Moved from behind its source to the front, which the order of the tabs below confirms.
  expect(await ask(strip, 'zarvoTabs.move', copy, 0)).toBeNull();
  const state = await ask(strip, 'zarvoTabs.state');
  expect(state).toMatchObject({
    activeId: copy,
    tabs: [{ id: copy, url: '/bills?draft=1' }, { year: '26-27' }],
  });
  // The line break is dropped and the title cut to 200 characters: 3 for "New" and 197 of the 250
  // that follow.
  expect(state.tabs[0].title).toBe(`New${'x'.repeat(197)}`);

  // Closing the year in the copy takes the session from that tab alone. The first tab can still
  // back the year up.
  expect(await ask(await zarvo.page('tab'), 'zarvo.closeLedger')).toBeNull();
  expect(await ask(await zarvo.page('tab'), 'zarvoTabs.getContext')).toEqual({ tabId: copy, account });
  expect(await ask(page, 'zarvo.backup', year)).toMatchObject({ dirty: false });
});

test('another user finds his own tabs, and the first one his again', async () => {
  const open = await openShopWindow();
  const { zarvo, service } = open;
  const { page, account } = await openYear(open);
  const strip = await zarvo.page('strip');
  // This tab becomes the shown one, so the next line gets its page and `page` remains the first
  // tab's.
  await ask(strip, 'zarvoTabs.create', { url: '/second' });
  const second = await zarvo.page('tab');
  await signUp(service.origin, { email: 'ravi@shop.example' }, 'second-sign-up');
  const other = await accountOf(service.origin, 'ravi@shop.example');

  // Unsaved work in one tab is what makes the change of account ask first.
  await ask(second, 'zarvoTabs.update', { dirty: true });
  // Not awaited yet: the call settles only after the question on the screen has been answered.
  const changing = ask(second, 'zarvoTabs.setAccount', other);
  await zarvo.screen.getByText('Sign out of all tabs?').waitFor();
  await zarvo.screen.keyboard.press('Escape');
  expect(await changing).toBe('Sign out cancelled');
  await ask(second, 'zarvoTabs.update', { dirty: false });

  expect(await ask(second, 'zarvoTabs.setAccount', other)).toBeNull();
  // The first user's other tab is closed with the change. The tab that asked stays and starts
  // again at '/'.
  await expect.poll(() => page.isDetached()).toBe(true);
  expect(await ask(strip, 'zarvoTabs.state')).toMatchObject({ tabs: [{ url: '/' }] });
  expect(await ask(second, 'zarvoTabs.getContext')).toMatchObject({ account: other });

  // Signing out and in again as the first user brings back both of his tabs, the address of the
  // second included.
  expect(await ask(second, 'zarvoTabs.setAccount', null)).toBeNull();
  expect(await ask(second, 'zarvoTabs.setAccount', account)).toBeNull();
  expect(await ask(strip, 'zarvoTabs.state')).toMatchObject({ tabs: [{ url: '/' }, { url: '/second' }] });
});

test('the end asks about unsaved work and names the year that could not be backed up', async () => {
  const open = await openShopWindow();
  const { zarvo, folder } = open;
  const { page } = await openYear(open);
  // Company and year are set here because the sentence about the failed backup names them.
  await ask(page, 'zarvoTabs.update', { company: 'Asha Seeds', year: '26-27', dirty: true });
  const { screen } = zarvo;
  const strip = await zarvo.page('strip');
  const { tabId } = await ask(page, 'zarvoTabs.getContext');
  // From now on the engine answers a backup with an error and reports the books as not backed up.
  await writeFile(join(folder, 'ill'), '');

  // The user closes the window, or the terminal that it was started from.
  for (const end of [() => screen.close({ runBeforeUnload: true }), () => zarvo.process.kill('SIGHUP')]) {
    await end();
    await screen.getByText('Quit Zarvo?').waitFor();
    await screen.keyboard.press('Escape');
    // Waits for its turn behind the end. Until the cancel has arrived, asking to end once more changes nothing.
    expect(await ask(strip, 'zarvoTabs.activate', tabId)).toBeNull();
  }
  // After two cancelled ends the tab is still open and its work still unsaved.
  expect(await ask(page, 'zarvoTabs.state')).toMatchObject({ tabs: [{ dirty: true }] });

  // Reloading asks about the unsaved work too, so the promise is kept until 'Continue' has been
  // pressed.
  const reloading = ask(strip, 'zarvoTabs.navigate', 'reload');
  await screen.getByRole('button', { name: 'Continue' }).click();
  expect(await reloading).toBeNull();
  // The reloaded page has no unsaved work, so the end below meets the failed backup and not the
  // earlier question.
  expect(await ask(strip, 'zarvoTabs.state')).toMatchObject({ tabs: [{ dirty: false }] });

  zarvo.process.kill('SIGINT');
  // Put together from the company and year given by the page and the message of the engine's
  // answer.
  await screen.getByText('Asha Seeds 26-27: The disk is full.').waitFor();
  await screen.getByRole('button', { name: 'Quit anyway' }).click();
  // Quitting in spite of the failed backup is the user's choice, so the process still ends with
  // code 0.
  expect(await zarvo.ended).toBe(0);
});

test('Zarvo ends although the disk takes nothing more: after a question, or by a signal', async () => {
  const endings = [
    async ({ screen }: Zarvo) => {
      // `runBeforeUnload` makes this close behave like the user's own, which can be held up and
      // cancelled.
      const close = () => screen.close({ runBeforeUnload: true });
      await close();
      await screen.getByText('The open tabs are not saved').waitFor();
      await screen.keyboard.press('Escape');
      // The first question has to be gone before closing again; otherwise the next step could
      // press a button of the old one.
      await screen.getByText('The open tabs are not saved').waitFor({ state: 'detached' });
      await close();
      await screen.getByRole('button', { name: 'Quit anyway' }).click();
    },
    async ({ process, page }: Zarvo) => {
      // It can't be stored either.
      await ask(await page('tab'), 'zarvoTabs.update', { dirty: true });
      // No question is answered here: the signal has to end Zarvo by itself, even with unsaved
      // work.
      process.kill('SIGTERM');
    },
  ];
  // Both endings run at the same time, each with its own window, service and folder.
  await Promise.all(
    endings.map(async end => {
      const { zarvo, folder } = await openShopWindow();
      // A folder under the name of the temporary file, with another inside it, keeps the tabs from
      // being written. This stands in for a full disk without having to fill one.
      const inPlaceOfTabs = join(folder, 'data', 'workspace.json.tmp', 'full');
      // The window may be about to store its tabs there.
      await vi.waitFor(() => mkdir(inPlaceOfTabs, { recursive: true }), 30_000);
      // The obstacle must be in place before the end begins, or the tabs would be stored and no
      // question would come.
      await end(zarvo);
      expect(await zarvo.ended).toBe(0);
    }),
  );
});
