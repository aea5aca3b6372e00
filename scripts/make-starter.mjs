import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright';
import { findBrowser } from '../desktop/src/platform/find-browser.mjs';
import { ICON } from '../desktop/src/platform/icon.mjs';
import { giveUp, root } from './setup.mjs';

// Draws the icon and compiles the program that Windows' users start Zarvo by. It needs Debian's
// gcc-mingw-w64-x86-64-win32, so it is run by hand when the icon or the program changes, and what it makes is kept.

const STARTER = join(root, 'desktop', 'starter');
const WINDOWS_SIZES = [16, 32, 48, 256];
/** What macOS calls a picture of each size. */
const MAC_SIZES = { ic07: 128, ic08: 256, ic09: 512 };

/** @param {number[]} sizes @returns {Promise<Buffer[]>} */
async function draw(sizes) {
  const browser = await chromium.launch({ executablePath: findBrowser() ?? '', args: ['--no-sandbox'] });
  const page = await browser.newPage();
  await page.setContent(`<style>body { margin: 0 } svg { display: block }</style>${ICON}`);
  const pictures = [];
  for (const size of sizes) {
    await page.setViewportSize({ width: size, height: size });
    pictures.push(await page.screenshot({ omitBackground: true }));
  }
  await browser.close();
  return pictures;
}

/** @param {Buffer[]} pictures */
function windowsIcon(pictures) {
  const head = Buffer.alloc(6 + 16 * pictures.length);
  head.writeUInt16LE(1, 2);
  head.writeUInt16LE(pictures.length, 4);
  let start = head.length;
  for (const [place, picture] of pictures.entries()) {
    const at = 6 + 16 * place;
    // A size of 256 is written as 0.
    head.fill((WINDOWS_SIZES[place] ?? 0) % 256, at, at + 2);
    head.writeUInt16LE(1, at + 4);
    head.writeUInt16LE(32, at + 6);
    head.writeUInt32LE(picture.length, at + 8);
    head.writeUInt32LE(start, at + 12);
    start += picture.length;
  }
  return Buffer.concat([head, ...pictures]);
}

/** @param {Buffer[]} pictures */
function macIcon(pictures) {
  const parts = pictures.map((picture, place) => macPart(Object.keys(MAC_SIZES)[place] ?? '', picture));
  return macPart('icns', Buffer.concat(parts));
}

/** @param {string} name @param {Buffer} content */
function macPart(name, content) {
  const head = Buffer.alloc(8, name);
  head.writeUInt32BE(head.length + content.length, 4);
  return Buffer.concat([head, content]);
}

/** @param {Buffer} icon */
function compile(icon) {
  const work = mkdtempSync(join(tmpdir(), 'zarvo-starter-'));
  const [resources, compiled] = [join(work, 'starter.rc'), join(work, 'starter.o')];
  writeFileSync(join(work, 'zarvo.ico'), icon);
  writeFileSync(resources, RESOURCES);
  const tool = 'x86_64-w64-mingw32-';
  const [source, program] = [join(STARTER, 'start-zarvo.c'), join(STARTER, 'start-zarvo.exe')];
  const isMade = [
    [`${tool}windres`, resources, compiled],
    [
      `${tool}gcc`,
      '-municode',
      '-mwindows',
      '-Os',
      '-s',
      '-Wl,--no-insert-timestamp',
      source,
      compiled,
      '-o',
      program,
    ],
  ].every(([command = '', ...parameters]) => {
    return spawnSync(command, parameters, { cwd: work, stdio: 'inherit' }).status === 0;
  });
  rmSync(work, { recursive: true });
  if (!isMade)
    giveUp('The program could not be compiled. Install gcc-mingw-w64-x86-64-win32, then start again.');
}

/** Windows shows the texts where it asks whether to run an unknown program. */
const RESOURCES = `1 ICON "zarvo.ico"
1 VERSIONINFO
FILEVERSION 1,0,0,0
PRODUCTVERSION 1,0,0,0
{
  BLOCK "StringFileInfo" { BLOCK "040904b0" { VALUE "FileDescription", "Zarvo" VALUE "ProductName", "Zarvo" } }
  BLOCK "VarFileInfo" { VALUE "Translation", 0x409, 1200 }
}
`;

const pictures = await draw([...WINDOWS_SIZES, ...Object.values(MAC_SIZES)]);
writeFileSync(join(STARTER, 'zarvo.icns'), macIcon(pictures.slice(WINDOWS_SIZES.length)));
compile(windowsIcon(pictures.slice(0, WINDOWS_SIZES.length)));
