import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { builtPageFiles } from './page-files.mjs';
import { root } from './setup.mjs';

// Every tab begins with these scripts, on the slowest computer that a shop has. What a screen needs loads with it.

const MOST_KB = 250;

const dist = join(root, 'dist');
const first = builtPageFiles(dist).filter(file => /^assets\/(index|page)-.*\.js$/.test(file));
const sizes = first.map(file => gzipSync(readFileSync(join(dist, 'ui', file))).length / 1000);
const total = sizes.reduce((sum, size) => sum + size, 0);
const text = `A tab's first scripts take ${total.toFixed(0)} kB, compressed`;
if (first.length === 2 && total <= MOST_KB) console.log(`${text}.`);
else {
  console.error(`${text} (${first.join(', ')}): at most ${MOST_KB} kB in two files.`);
  process.exitCode = 1;
}
