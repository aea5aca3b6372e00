/*
 * Tries the order in which a browser is looked for, on empty files that stand in for the programs.
 * The system is an argument, so the places of Windows and macOS can be tried anywhere.
 */
import { chmod, mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, dirname, join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findBrowser } from './find-browser.mjs';

let folder: string;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'zarvo-browsers-'));
  const programs = [
    'a/google-chrome',
    'b/chromium',
    'programs/Microsoft/Edge/Application/msedge.exe',
    'home/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  ];
  for (const program of programs) {
    const file = join(folder, program);
    await mkdir(dirname(file), { recursive: true });
    await writeFile(file, '');
    // Only a file that may be executed counts as a browser.
    await chmod(file, 0o755);
  }
});

afterAll(() => rm(folder, { recursive: true }));

test('the setting wins, then the search path, then where installers put browsers', () => {
  const find = (environment: object, system: NodeJS.Platform = 'linux') =>
    findBrowser({ ...environment }, system);
  const path = ['a', 'b'].map(name => join(folder, name)).join(delimiter);
  // The chosen path is returned without a look at the disk, so it needn't exist.
  expect(find({ PATH: path, ZARVO_BROWSER_BIN: '/opt/browser' })).toBe('/opt/browser');
  // Folder `a` comes first on the path, but the order of names outweighs that of folders:
  // `chromium` is sought in both before `google-chrome`.
  expect(find({ PATH: path })).toBe(join(folder, 'b/chromium'));
  expect(find({ PATH: join(folder, 'none') })).toBeNull();
  expect(find({ ProgramFiles: join(folder, 'programs') }, 'win32')).toMatch(/msedge\.exe$/);
  expect(find({ HOME: join(folder, 'home') }, 'darwin')).toMatch(/Google Chrome$/);
});
