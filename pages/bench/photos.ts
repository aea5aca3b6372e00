import { chromium } from 'playwright';
import { buildPage } from '../testing/built-pages';

// A photo of 12 megapixels, from the file until it can be sent, and until the e-invoice's code in it is found.

const BUDGET_MS = 500;
const PHOTOS = 7;

const fileAt = await buildPage('photo-page.tsx');
const browser = await chromium.launch({ executablePath: process.env.ZARVO_BROWSER_BIN ?? '' });
try {
  const page = await browser.newPage();
  await page.route('http://localhost/**', route =>
    route.fulfill(fileAt(new URL(route.request().url()).pathname)),
  );
  await page.goto('http://localhost/');
  const runs: Awaited<ReturnType<Window['photoPage']['times']>>[] = [];
  for (let photo = 0; photo < PHOTOS; photo += 1)
    runs.push(await page.evaluate(() => window.photoPage.times()));
  const median = (kind: keyof (typeof runs)[number]) => {
    const times = runs.map(run => run[kind]).sort((a, b) => a - b);
    return `${(times[(PHOTOS - 1) / 2] ?? 0).toFixed(0)} ms`;
  };
  console.log(`Photo of 12 megapixels ready to be sent, median  ${median('ready')}  (of ${BUDGET_MS} ms)`);
  console.log(`Its QR code found, median  ${median('code')}  (of ${BUDGET_MS} ms)`);
  console.log(`The first one's code, with the start of the reader  ${runs[0]?.code.toFixed(0)} ms`);
  console.log(`For opening such a photo alone the browser takes  ${median('opened')}`);
} finally {
  await browser.close();
}
