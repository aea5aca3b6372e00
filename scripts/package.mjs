import { createPrivateKey, createPublicKey } from 'node:crypto';
import { copyFileSync, cpSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { basename, join, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { installReader } from '../control/src/bill-reader/packages.mjs';
import { CURRENT_FILE, START_FILE, SYSTEM, signRelease } from '../desktop/src/platform/updates/release.mjs';
import { buildAll } from './build.mjs';
import { makeBackend } from './make-backend.mjs';
import { giveUp, root, runs, setUpPackages } from './setup.mjs';

// Makes one archive of the built program for this system. It brings its own Node.js and needs nothing but a browser.

const BUILT = ['control', 'desktop', 'engine', 'reader', 'ui'];
const READER = join(root, 'dist', 'reader');
/** Of the packages that aren't bundled, what a running program reads. */
const PACKAGES = [
  ...['LICENSE', 'package.json', 'lib', 'build/Release/better_sqlite3.node'].map(
    part => `better-sqlite3/${part}`,
  ),
  'bindings',
  'file-uri-to-path',
];

const START_SCRIPT =
  process.platform === 'win32'
    ? `@echo off
set /p version=<"%~dp0${CURRENT_FILE}"
"%~dp0%version%\\node.exe" --enable-source-maps "%~dp0%version%\\desktop\\main.js"
`
    : `#!/bin/sh
folder=$(dirname "$(readlink -f "$0")")
read -r version < "$folder/${CURRENT_FILE}"
export APPIMAGE="$folder/${START_FILE}"
exec "$folder/$version/node" --enable-source-maps "$folder/$version/desktop/main.js"
`;

/**
 * Lays the built program out as a package: a folder for its version, what names that version, and what starts it.
 * @param {string} folder
 * @param {{ version: string, updates?: { feed?: string | undefined, publicKey: string } }} record
 */
export function layOutPackage(folder, { version, updates }) {
  const program = join(folder, version);
  for (const part of BUILT) {
    cpSync(join(root, 'dist', part), join(program, part), {
      recursive: true,
      // The reader's packages are added for this system alone.
      filter: path => !['node_modules', 'installing'].some(name => path.startsWith(join(READER, name))),
    });
  }
  for (const part of PACKAGES) {
    cpSync(join(root, 'node_modules', part), join(program, 'node_modules', part), { recursive: true });
  }
  copyFileSync(process.execPath, join(program, basename(process.execPath)));
  makeBackend(program, `"\${0%/*}/../node"`);
  writeFileSync(
    join(program, 'package.json'),
    JSON.stringify({ name: 'zarvo', version, type: 'module', updates }, null, 2),
  );
  writeFileSync(join(folder, CURRENT_FILE), `${version}\n`);
  writeFileSync(join(folder, START_FILE), START_SCRIPT, { mode: 0o755 });
}

/**
 * What reads bills from photos, with the programs for this system alone: there is no npm where the package is used.
 * @param {string} program
 */
async function addReaderPackages(program) {
  await installReader(READER);
  const programs = join('onnxruntime-node', 'bin');
  cpSync(join(READER, 'node_modules'), join(program, 'reader', 'node_modules'), {
    recursive: true,
    filter: path => {
      const [, , system = process.platform, processor = process.arch] =
        path.split(programs)[1]?.split(sep) ?? [];
      return system === process.platform && processor === process.arch;
    },
  });
}

async function makePackage() {
  setUpPackages();
  await buildAll();
  const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
  const { ZARVO_UPDATE_FEED: feed, ZARVO_UPDATE_KEY: keyFile } = process.env;
  const key = keyFile ? createPrivateKey(readFileSync(keyFile)) : null;
  const publicKey = key && createPublicKey(key).export({ type: 'spki', format: 'pem' }).toString();

  const output = join('dist', 'package');
  rmSync(join(root, output), { recursive: true, force: true });
  const folder = join(root, output, 'zarvo');
  mkdirSync(folder, { recursive: true });
  layOutPackage(folder, { version, ...(publicKey && { updates: { feed, publicKey } }) });
  await addReaderPackages(join(folder, version));

  const file = `zarvo-${version}-${SYSTEM}.tar.gz`;
  const archive = join(output, file);
  if (!runs('tar', ['-czf', archive, '-C', output, 'zarvo'])) giveUp('The package could not be written.');
  rmSync(folder, { recursive: true });
  if (key) {
    const release = signRelease({ version, file, archive: readFileSync(join(root, archive)) }, key);
    writeFileSync(join(root, output, `${SYSTEM}.json`), JSON.stringify(release, null, 2));
  }
  console.log(`${archive}: ${Math.round(statSync(join(root, archive)).size / 1e6)} MB`);
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await makePackage();
