import { readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
// @ts-expect-error: it comes without types.
import subsetFont from 'subset-font';
import { root } from './setup.mjs';

// Every tab starts with the screen font, so it holds only what Zarvo's own texts and figures need: a third of the
// package's. To be run again when the package or these lists change.

const files = createRequire(import.meta.url).resolve('@fontsource-variable/roboto/package.json');
const printable = String.fromCharCode(...Array.from({ length: 0x5f }, (_, place) => 0x20 + place));

const PARTS = [
  { name: 'latin', text: `${printable}\u00a0·–—…‘’“”›×÷−½°•↑↓` },
  // The package keeps the rupee sign with the letters of other languages.
  { name: 'latin-ext', text: '₹' },
];

for (const { name, text } of PARTS) {
  const whole = readFileSync(join(files, '..', 'files', `roboto-${name}-standard-normal.woff2`));
  const part = await subsetFont(whole, text, {
    targetFormat: 'woff2',
    variationAxes: { wght: { min: 400, max: 800 }, wdth: { min: 75, max: 100 } },
  });
  writeFileSync(join(root, 'pages', 'kit', 'theme', 'roboto', `${name}.woff2`), part);
}
