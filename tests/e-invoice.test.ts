import { writeFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { recordsOfDays } from '@zarvo/native-contract/books/columns';
import type { DocumentRegisterRow } from '@zarvo/native-contract/books/documents/document-register';
import { type Browser, chromium } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import { NEW_COMPANY, openService, PASSWORD, signUp } from '../control/testing/shop';
import { findBrowser } from '../desktop/src/platform/find-browser.mjs';
import { makeSampleBooks } from '../engine/src/sample/sample-books';
import type { RunningEngine } from '../engine/testing/launch-engine';
import { temporaryFolder } from '../engine/testing/test-engine';
import { StandInPortal, serveStandIn } from '../scripts/stand-in-portal.mjs';
import { startConnectedEngine } from './connected-engine';

/**
 * This is the path of the reader's script file, not the module, because the code is read inside a
 * browser page and gets there as a script tag.
 */
const READER = createRequire(import.meta.url).resolve('jsqr');
const GSTIN = '37ABCPG4821K1ZQ';
const TRANSPORT = {
  ...{ Irn: null, TransId: null, TransName: null, TransDocNo: null, TransDocDt: null },
  ...{ TransMode: '1', Distance: 0, VehNo: 'AP16TX1234', VehType: 'R' },
};

test('a bill is filed through the control service, also by an engine that ends meanwhile, and its codes are read from the printed pages', async () => {
  const portal = new StandInPortal();
  const { settings, close } = await serveStandIn(portal, [GSTIN]);
  onTestFinished(() => void close());
  const start = await openShop(settings);
  let engine = await start();
  const details = { address_1: '5 Gandhi Road', pincode: '522201' };
  expect(await engine.call('PUT', '/api/zarvo/company-particulars', details)).toMatchObject({ status: 204 });
  const { body } = await engine.call(
    'GET',
    '/api/zarvo/document-register?start_date=2025-04-01&end_date=2026-03-31&types=SIN',
  );
  // Takes the first bill in the register whose row has a GSTIN; rows where it is empty or null are
  // passed over.
  const bill = recordsOfDays<DocumentRegisterRow>(body.data).find(({ gstin }) => gstin);
  // The helper looks up `engine` at each call, so after the restart the same helper talks to the
  // new engine.
  const file = (what: string, body: object) =>
    engine.call('POST', `/api/zarvo/invoice/${bill?.id}/${what}`, body);

  // The bound original still does the portal's work while the replacement stands in its place on
  // the object.
  const answer = portal.answer.bind(portal);
  portal.answer = asked => {
    // The portal answers before the kill, so the bill is made there while the engine never learns
    // of it. Killing first would test a request that was never handled.
    const answered = answer(asked);
    // The engine ends before it hears what the portal has done.
    if (asked.path === 'invoice') engine.process.kill('SIGKILL');
    return answered;
  };
  // The test's own request breaks off, because the process that should answer it is gone.
  await expect(file('generate-irn', {})).rejects.toThrow('fetch failed');
  // The plain answer has to be back before the next filing, or the new engine would be killed as
  // well.
  portal.answer = answer;
  engine = await start();
  // The new engine knows from the books on disk that a request was left open, and so refuses to
  // delete the bill.
  expect(await engine.call('DELETE', `/api/zarvo/invoice/${bill?.id}`)).toMatchObject({
    status: 400,
    body: { message: expect.stringContaining('The portal may have this bill') },
  });
  expect(await file('generate-irn', { EwbDtls: TRANSPORT })).toMatchObject({ status: 204 });
  // Still one after two filings: the second takes up the bill that the portal already had and
  // makes no other.
  expect(portal.made).toBe(1);
  const { irn_details } = (await engine.call('GET', `/api/zarvo/invoice/${bill?.id}`)).body;

  expect((await engine.call('GET', '/api/zarvo/ewb/transporters/37AAAAA0000A1Z5/name')).body).toEqual({
    name: 'VINDHYA ROADLINES',
  });
  const account = { email: NEW_COMPANY.email, password: PASSWORD };
  expect(await engine.call('POST', '/api/zarvo/control/sign-in', account)).toMatchObject({
    status: 200,
    body: { email: 'asha@shop.example', token: expect.any(String), userId: expect.any(String) },
  });

  const browser = await chromium.launch({ executablePath: findBrowser() ?? '' });
  onTestFinished(() => browser.close());
  const read = (address: string) => readCode(browser, engine, `/api/zarvo/invoice/print-view/${address}`);
  expect(await read(`${bill?.id}`)).toEqual([irn_details.signed_qr_code]);
  // The page for the goods' transport has two codes, and their order counts: first the e-way bill
  // number, the GSTIN and a date, then the same signed code as on the bill.
  expect(await read(`ewb/${bill?.id}`)).toEqual([
    expect.stringMatching(`^${irn_details.eway_bill_number} ${GSTIN} \\d\\d/\\d\\d/\\d{4}$`),
    irn_details.signed_qr_code,
  ]);
});

/** The sample's books on a device of a company whose portal is set up; returns how their engine starts. */
async function openShop(portal: object): Promise<() => Promise<RunningEngine>> {
  const { origin, control } = await openService();
  const company = await signUp(origin, { store: { ...NEW_COMPANY.store, gstin: GSTIN } });
  await writeFile(control.portalSettings, JSON.stringify(portal));
  const folder = temporaryFolder();
  makeSampleBooks(join(folder, 'data.db'));
  return () => startConnectedEngine(origin, company, folder);
}

/** What a reader finds on the first page, from top to bottom. */
async function readCode(browser: Browser, engine: RunningEngine, address: string): Promise<string[]> {
  // Three device pixels for each CSS pixel give the reader a sharper picture of small codes. The
  // secret goes along with each request of this context, the page itself and what it loads.
  const context = await browser.newContext({
    deviceScaleFactor: 3,
    extraHTTPHeaders: { 'x-zarvo-runtime-secret': engine.secret },
  });
  const print = await context.newPage();
  await print.goto(engine.origin + address);
  const codes = await print.locator('section').first().locator('.code').all();
  // The reader has a page of its own, so its script doesn't touch the printed page and its
  // requests carry no secret.
  const reader = await browser.newPage();
  await reader.addScriptTag({ path: READER });
  const found: string[] = [];
  for (const code of codes) {
    const picture = (await code.screenshot()).toString('base64');
    found.push(await reader.evaluate(readPicture, picture));
  }
  return found;
}

/**
 * Runs in the browser: Playwright sends over the function's source, so it can use only its
 * argument and the page's globals, not the constants or imports of this module.
 */
async function readPicture(picture: string): Promise<string> {
  const image = new Image();
  image.src = `data:image/png;base64,${picture}`;
  // Width and height are known only once the picture is decoded, and the canvas takes its size
  // from them.
  await image.decode();
  const canvas = new OffscreenCanvas(image.width, image.height);
  const drawing = canvas.getContext('2d');
  drawing?.drawImage(image, 0, 0);
  const pixels = drawing?.getImageData(0, 0, image.width, image.height);
  const { jsQR } = window as unknown as { jsQR: typeof import('jsqr').default };
  // A picture without a readable code gives a word instead of an error, so the test's comparison
  // shows which code failed.
  return (pixels && jsQR(pixels.data, pixels.width, pixels.height)?.data) ?? 'unreadable';
}
