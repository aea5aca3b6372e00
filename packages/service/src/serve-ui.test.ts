/*
 * Builds a real folder of pages in the system's temporary directory and asks for paths in it,
 * comparing type and text, or expecting null. All tests share one serve function, and with it the
 * files it has kept.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { serveUI } from './serve-ui';

const MEBIBYTE = 1024 * 1024;

let folder: string;
let root: string;
let serve: ReturnType<typeof serveUI>;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'zarvo-ui-'));
  root = join(folder, 'ui');
  await mkdir(join(root, 'help'), { recursive: true });
  await mkdir(join(root, 'assets'));
  // Lies beside the served folder, so that the paths leading out of it point at a file that does
  // exist.
  await writeFile(join(folder, 'secret.txt'), 'secret');
  await writeFile(join(root, 'index.html'), 'application');
  await writeFile(join(root, 'help', 'index.html'), 'help');
  await writeFile(join(root, 'assets', 'Logo ₹.PNG'), 'picture');
  await writeFile(join(root, 'assets', 'main.js'), 'script');
  serve = serveUI(root);
});

afterAll(() => rm(folder, { recursive: true }));

const HTML = 'text/html; charset=utf-8';

// A path that names no file falls back to the application if it has no extension or ends in
// ".html"; "/assets/" is a folder without an index and so gets it as well.
test.each([
  ['a screen address', '/bills/new', HTML, 'application'],
  ['a page file that is not there', '/old.html', HTML, 'application'],
  ['a folder with an index', '/help', HTML, 'help'],
  ['a folder without one', '/assets/', HTML, 'application'],
  ['a script', '/assets/main.js', 'text/javascript; charset=utf-8', 'script'],
  ['an escaped name with an upper-case ending', '/assets/Logo%20%E2%82%B9.PNG', 'image/png', 'picture'],
])('%s is answered', async (_, path, type, text) => {
  const file = await serve(path);
  expect([file?.type, file?.body.toString()]).toEqual([type, text]);
});

// "/../../bills" has no extension and would get the application if the way out were not refused
// first. The null character in the last path makes the file lookup throw, which counts as no file,
// and the ".js" then rules out the application.
test.each([
  ['a missing script', '/assets/gone.js'],
  ['a malformed escape', '/%E0%A4'],
  ['a way out of the folder', '/../secret.txt'],
  ['an escaped way out', '/%2e%2e/secret.txt'],
  ['a way out to a screen address', '/../../bills'],
  ['a name that ends early for the system', '/index.html%00.js'],
])('%s gets nothing', async (_, path) => {
  expect(await serve(path)).toBeNull();
});

test('a small file is read once, a large one each time', async () => {
  const small = join(root, 'small.txt');
  const large = join(root, 'large.txt');
  await writeFile(small, 'old');
  // 5 MiB is above the 4 MiB up to which a file is kept.
  await writeFile(large, Buffer.alloc(5 * MEBIBYTE, 'o'));
  await Promise.all(['/small.txt', '/large.txt'].map(serve));
  // Both files change after the first round, so "old" can only come from memory and "new" only
  // from the disk.
  await writeFile(small, 'new');
  await writeFile(large, 'new');
  const bodies = await Promise.all(['/small.txt', '/large.txt'].map(serve));
  expect(bodies.map(file => file?.body.toString())).toEqual(['old', 'new']);
});
