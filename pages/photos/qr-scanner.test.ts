/*
 * Tries the scanner in a Chromium that gets a file as its camera, and tests `nextZoom` and
 * `cameraFailure` directly. The camera test opens the page twice: once to draw the frame, then in
 * a second browser that plays it, since switches are only read at launch.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import { findBrowser } from '../../desktop/src/platform/find-browser.mjs';
import { buildPage } from '../testing/built-pages';
import { cameraFailure, nextZoom } from './scanner/camera';

/**
 * The build starts once, when the module loads; each `openPage` waits for the same promise.
 */
const files = buildPage('photo-page.tsx');

/** The test page in a browser with these switches, all of which users get. */
async function openPage(...args: string[]) {
  const fileAt = await files;
  const browser = await chromium.launch({ executablePath: findBrowser() ?? '', args });
  // Registered right after the launch, so the browser is closed even if a later step fails.
  onTestFinished(() => browser.close());
  const context = await browser.newContext({ viewport: { width: 1280, height: 800 } });
  const page = await context.newPage();
  // Requests are answered from the built files, without a server. Browsers treat `localhost` as a
  // secure context, without which a page gets no camera.
  await page.route('http://localhost/**', route =>
    route.fulfill(fileAt(new URL(route.request().url()).pathname)),
  );
  await page.goto('http://localhost/');
  return { context, page };
}

test('the scanner finds the code in the video of the camera', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'zarvo-camera-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const video = join(folder, 'bill.mjpeg');
  const { page: drawing } = await openPage();
  const frame = Buffer.from(await drawing.evaluate(() => window.photoPage.frame()), 'base64');
  await writeFile(video, frame);

  const { context, page } = await openPage(
    '--use-fake-device-for-media-stream',
    `--use-file-for-fake-video-capture=${video}`,
  );
  // No permission is granted yet, so the first try has to end in the sentence on a refused camera.
  // The scanner is then opened again, with the permission.
  await page.getByRole('button', { name: 'Scan' }).click();
  await page.getByText('The camera is not allowed for Zarvo.').waitFor();
  await page.getByRole('button', { name: 'Cancel' }).click();

  await context.grantPermissions(['camera']);
  await page.getByRole('button', { name: 'Scan' }).click();
  await page.getByRole('status').getByText('Hold the QR code inside the square').waitFor();
  await page.getByText('GC/26-27/0418').waitFor();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
});

// The steps 1, 2 and 3 are cut to the range. Up to 2.5 leaves 1 and 2, so 2 is followed by 1. From
// 4 to 8 none is left, and the zoom falls back to 1.
test.each([
  [{ min: 1, max: 2.5 }, [2, 1, 2]],
  [{ min: 1, max: 10 }, [2, 3, 1]],
  [{ min: 4, max: 8 }, [1, 1, 1]],
])('a camera that zooms by %o goes through %o', (range, steps) => {
  let zoom = 1;
  const taken = steps.map(() => {
    zoom = nextZoom(zoom, range);
    return zoom;
  });
  expect(taken).toEqual(steps);
});

// The second argument of `DOMException` sets its `name`, by which the sentence is chosen.
// `NotReadableError` has no case of its own and gets the last sentence.
test.each([
  ['SecurityError', /not allowed/],
  ['OverconstrainedError', /No camera was found/],
  ['NotReadableError', /could not start/],
])('%s is told in a sentence', (name, sentence) => {
  expect(cameraFailure(new DOMException('', name))).toMatch(sentence);
});
