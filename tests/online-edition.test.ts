/*
 * Runs the control service with its online side and reads a shop's backup in a plain browser.
 * openOnline signs up a company, activates a device as its primary and registers two backups of
 * the same sample books, an hour apart; the tests open them by the backup's id in the address.
 * They cover reading, the way back after a sign-in has ended, signing out with two tabs open, and
 * printing on a phone. Two tests delete rows straight from the service's database while a page is
 * open, to bring about an ended sign-in, a lost right or a backup that is gone.
 */
import { readFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { run } from '@zarvo/service/database';
import { type BrowserContext, chromium, type Page } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import { call, registerBackup, sendPages } from '../control/testing/client';
import { NEW_COMPANY, openService, PASSWORD, registerDevice, signUp } from '../control/testing/shop';
import { findBrowser } from '../desktop/src/platform/find-browser.mjs';
import { makeSampleBooks } from '../engine/src/sample/sample-books';
import { temporaryFolder } from '../engine/testing/test-engine';

const BROWSER_WAIT = { timeout: 30_000 };
const HOUR_MS = 60 * 60_000;

/** A shop's sample year, backed up twice, and a plain browser. */
async function openOnline() {
  // Port 0 lets the system choose a free port, which is read from onlinePort below. The folder
  // dist is looked up from the directory in which the tests run.
  const service = await openService({ resources: resolve('dist'), online: { port: 0 } });
  const company = await signUp(service.origin, {
    financial_year: { start: '2025-04-01', end: '2026-03-31' },
  });
  const device = await registerDevice(company, company.owner, 'Counter');
  const authority = await call('GET', `${company.storeUrl}/authority`, company.owner);
  await call('POST', `${company.storeUrl}/primary/activate`, device.headers, {
    device_id: device.id,
    ack_backups: { [company.ledger]: authority.json.last_verified_backup_id },
  });
  const file = join(temporaryFolder(), 'data.db');
  makeSampleBooks(file);
  const books = await readFile(file);
  // The pages are sent once, and both backups name the same list. They differ in id and in the
  // time of capture, which comes from the service's clock; without the added hour neither would be
  // the later one.
  const { list } = await sendPages(device, books);
  const backUp = async () => {
    const backup = { kind: 'auto', epoch: 1, capturedAt: new Date(service.clock.now).toISOString() };
    return (await registerBackup(device, books, list, backup)).json.id;
  };
  const older = await backUp();
  service.clock.now += HOUR_MS;
  const latest = await backUp();

  const browser = await chromium.launch({ executablePath: findBrowser() ?? '' });
  onTestFinished(() => browser.close());
  const context = await browser.newContext({ viewport: { width: 1280, height: 800 } });
  return { ...service, ...company, older, latest, context, online: `http://127.0.0.1:${service.onlinePort}` };
}

async function signIn(page: Page, email = NEW_COMPANY.email): Promise<void> {
  await page.getByLabel('Email').fill(email);
  await page.getByLabel('Password').fill(PASSWORD);
  await page.keyboard.press('Enter');
}

function complaintsOf(context: BrowserContext): string[] {
  // The array goes on filling after it is returned, so call this before the first page opens and
  // read it at the end. It takes uncaught errors as well as messages that a page logs as errors.
  const complaints: string[] = [];
  context.on('weberror', error => complaints.push(error.error().message));
  context.on('console', message => {
    if (message.type() === 'error') complaints.push(message.text());
  });
  return complaints;
}

test('in a plain browser the latest backup opens after the sign-in, and its reports work as on the desktop', async () => {
  const { online, context, older, latest } = await openOnline();
  const complaints = complaintsOf(context);
  const page = await context.newPage();
  await page.goto(online);
  await signIn(page);
  await page.waitForURL(`${online}/app/${latest}/`, BROWSER_WAIT);
  await page.getByText('of the latest backup taken 03-04-2026 16:30 (Automatic)').waitFor(BROWSER_WAIT);
  // Where to enter today's work is nothing to a reader.
  await page.getByText('Financial year').waitFor(BROWSER_WAIT);
  // count() does not wait, so it would also be 0 on a page not yet drawn. The wait for Financial
  // year above gives this 0 its meaning.
  expect(await page.getByText('This year ended').count()).toBe(0);

  await page.goto(`${online}/app/${latest}/reports/financial-reports/trial-balance`);
  const list = page.locator('[role$=grid][aria-busy=false]');
  await list.waitFor(BROWSER_WAIT);
  await expect.poll(() => list.locator('[role=row]').count()).toBeGreaterThan(5);
  await page.goto(`${online}/app/${latest}/transactions/quick-bill`);
  await page.getByRole('heading', { name: 'Read-only snapshot' }).waitFor(BROWSER_WAIT);

  await page.goto(`${online}/app/${latest}/settings/devices`);
  await page.getByRole('row').filter({ hasText: 'Shown now · latest' }).waitFor(BROWSER_WAIT);
  await page.keyboard.press('Enter');
  await page.getByText('This backup is shown now.').waitFor(BROWSER_WAIT);

  const second = await context.newPage();
  await second.goto(`${online}/app/${older}/`);
  await second.getByText('Older backup').waitFor(BROWSER_WAIT);
  await second.getByRole('button', { name: 'Show the latest backup' }).click();
  await second.waitForURL(`${online}/app/${latest}/`, BROWSER_WAIT);
  // A visitor's first question is answered by 401.
  expect(complaints.filter(text => !text.includes('401'))).toEqual([]);
});

test('a sign-in leads on to the page that was asked for, a lost right to the choice of company', async () => {
  const { online, context, latest, control } = await openOnline();
  const page = await context.newPage();
  const address = `${online}/app/${latest}/reports/financial-reports/trial-balance?option=detailed&group=`;
  // The report adds its period.
  const comesBack = ({ href }: URL) => href.startsWith(address);
  const list = page.locator('[role$=grid][aria-busy=false]');
  await page.goto(address);
  await page.getByText('Sign in, and the page that you asked for opens.').waitFor(BROWSER_WAIT);
  await signIn(page);
  await page.waitForURL(comesBack, BROWSER_WAIT);
  await list.waitFor(BROWSER_WAIT);

  // Ends the sign-in on the service alone. The open page still shows its report and has to find
  // out by asking.
  run(control.database, 'DELETE FROM tokens');
  // As whoever comes back to the page later.
  await page.evaluate(() => window.dispatchEvent(new Event('visibilitychange')));
  await page.getByText('Your sign-in has ended.').waitFor(BROWSER_WAIT);
  await signIn(page);
  await page.waitForURL(comesBack, BROWSER_WAIT);
  await list.waitFor(BROWSER_WAIT);

  // Here the new token stays and only the membership goes: the service still knows who asks, but
  // the right to the company's books is lost.
  run(control.database, 'DELETE FROM members');
  // The ledger of the first account. The page may have asked for something else by then, and be on its way already.
  await list.press('Enter', { timeout: 5_000 }).catch(() => undefined);
  await page.getByText('No financial years you can view.').first().waitFor(BROWSER_WAIT);
});

test('whoever signs out leaves no books behind in another tab, whatever the line is like', async () => {
  const { online, context, latest } = await openOnline();
  const [page, other] = [await context.newPage(), await context.newPage()];
  await page.goto(online);
  await signIn(page);
  await page.waitForURL(`${online}/app/${latest}/`, BROWSER_WAIT);
  await other.goto(`${online}/app/${latest}/reports/financial-reports/trial-balance`);
  await other.locator('[role$=grid][aria-busy=false]').waitFor(BROWSER_WAIT);
  // From here on this tab's calls to the service fail, so it cannot learn of the sign-out by
  // asking. The word must reach it inside the browser, from the other tab.
  await other.route('**/api/**', request => request.abort());
  await page.getByRole('button', { name: 'Sign out' }).click(BROWSER_WAIT);
  await other.waitForURL(`${online}/?view=signed-out&**`, BROWSER_WAIT);
});

test('on a phone a bill opens as wide as the screen, and the browser’s own dialog prints or saves it, also after a new sign-in', async () => {
  const { online, context, latest, control } = await openOnline();
  // A new context shares no sign-in with the first one, so the phone signs in for itself. tap()
  // works only with hasTouch.
  const phone = await context.browser()?.newContext({
    viewport: { width: 360, height: 740 },
    isMobile: true,
    hasTouch: true,
  });
  if (!phone) throw new Error('There is no browser.');
  // The mark on the root element shows that a page called print, and no real dialog comes up. The
  // script belongs to the context, so it also runs in the tab that opens for the bill.
  await phone.addInitScript(() => {
    window.print = () => document.documentElement.setAttribute('data-printed', '');
  });
  const page = await phone.newPage();
  await page.goto(`${online}/app/${latest}/transactions/invoices`);
  await page.getByLabel('Email').fill(NEW_COMPANY.email);
  await page.getByLabel('Password').fill(PASSWORD);
  await page.getByRole('button', { name: 'Sign in' }).tap();
  await page.locator('[role$=grid][aria-busy=false] [role=row]').nth(1).tap(BROWSER_WAIT);
  await page.getByRole('button', { name: 'Print options' }).tap(BROWSER_WAIT);
  expect(await page.getByText('PDF').allTextContents()).toEqual([
    'Your browser prints it or saves it as a PDF',
  ]);
  // The wait for the new tab begins before the tap; begun after it, it could miss a tab that
  // opened at once.
  const opening = phone.waitForEvent('page');
  await page.getByRole('menuitem', { name: 'Open for printing' }).tap();
  const bill = await opening;
  await bill.locator('[data-printed]').waitFor({ ...BROWSER_WAIT, state: 'attached' });
  // Without a section the width is 0 and the comparison fails. The box can have a fraction while
  // clientWidth is whole, hence the rounding.
  const { sheet, screen } = await bill.evaluate(() => ({
    sheet: document.querySelector('section')?.getBoundingClientRect().width ?? 0,
    screen: document.documentElement.clientWidth,
  }));
  expect(Math.round(sheet)).toBe(screen);

  run(control.database, 'DELETE FROM tokens');
  const openingAgain = phone.waitForEvent('page');
  await page.getByRole('button', { name: 'Print', exact: true }).tap();
  const again = await openingAgain;
  await again.getByText('Sign in, and the page that you asked for opens.').waitFor(BROWSER_WAIT);
  // The new tab must not print its sign-in form in place of the bill.
  expect(await again.locator('[data-printed]').count()).toBe(0);
  await again.getByLabel('Email').fill(NEW_COMPANY.email);
  await again.getByLabel('Password').fill(PASSWORD);
  await again.getByRole('button', { name: 'Sign in' }).tap();
  await again.locator('section').getByText('TAX INVOICE').first().waitFor(BROWSER_WAIT);

  // The address still names the deleted backup. The reload must lead to the choice of company and
  // year, even though the older backup is still there.
  run(control.database, 'DELETE FROM backups WHERE id = ?', latest);
  await again.reload();
  await again.getByText('Company and year').first().waitFor(BROWSER_WAIT);
});
