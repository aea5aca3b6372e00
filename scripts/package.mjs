import { createPrivateKey, createPublicKey } from 'node:crypto';
import {
  copyFileSync,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, join, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { installReader } from '../control/src/bill-reader/packages.mjs';
import {
  PACKAGE_FOLDER,
  SYSTEM,
  signRelease,
  TAR,
  WINDOWS_SYSTEM,
} from '../desktop/src/platform/updates/release.mjs';
import { buildAll } from './build.mjs';
import { makeBackend } from './make-backend.mjs';
import { addApplication, addStarters } from './package-starters.mjs';
import { builtPageFiles } from './page-files.mjs';
import { giveUp, root, runs, setUpPackages } from './setup.mjs';

// Makes one archive of the built program for this system. It brings its own Node.js and needs nothing but a browser.

const DIST = join(root, 'dist');
const PROCESSES = ['control', 'desktop', 'engine', 'reader'];
const READER = join(DIST, 'reader');
/** The files of unbundled packages that a running program reads. */
const PACKAGES = [
  ...['LICENSE', 'package.json', 'lib', 'build/Release/better_sqlite3.node'].map(
    part => `better-sqlite3/${part}`,
  ),
  'bindings',
  'file-uri-to-path',
];

/** Windows' libraries without which the reader can't start. Most computers have them from some other program. */
const WINDOWS_RUNTIME = ['msvcp140', 'msvcp140_atomic_wait', 'vcruntime140', 'vcruntime140_1'];

/**
 * Lays the built program out as a package: a folder for its version, what names that version, and what starts it.
 * @param {string} folder
 * @param {{ version: string, updates?: { feed?: string | undefined, publicKey: string } }} record
 */
export function layOutPackage(folder, { version, updates }) {
  const program = join(folder, version);
  for (const part of PROCESSES) {
    cpSync(join(DIST, part), join(program, part), {
      recursive: true,
      // The reader's packages are left out here, and added for this system alone.
      filter: path => !['node_modules', 'installing'].some(name => path.startsWith(join(READER, name))),
    });
  }
  for (const file of builtPageFiles(DIST)) cpSync(join(DIST, 'ui', file), join(program, 'ui', file));
  for (const part of PACKAGES) {
    cpSync(join(root, 'node_modules', part), join(program, 'node_modules', part), { recursive: true });
  }
  copyFileSync(process.execPath, join(program, basename(process.execPath)));
  makeBackend(program, `"\${0%/*}/../node"`);
  writeFileSync(
    join(program, 'package.json'),
    JSON.stringify({ name: 'zarvo', version, type: 'module', updates }, null, 2),
  );
  addStarters(folder, version);
}

/**
 * Adds the packages that read photos, with the programs for this system alone: there is no npm where the package is
 * used.
 * @param {string} program
 */
async function addReaderPackages(program) {
  await installReader(READER);
  const programs = join('onnxruntime-node', 'bin');
  const packages = join(program, 'reader', 'node_modules');
  cpSync(join(READER, 'node_modules'), packages, {
    recursive: true,
    filter: path => {
      const [, , system = process.platform, processor = process.arch] =
        path.split(programs)[1]?.split(sep) ?? [];
      return system === process.platform && processor === process.arch;
    },
  });
  if (process.platform === 'win32') addWindowsRuntime(join(packages, programs));
}

/** Puts Windows' libraries beside the programs that need them, where they are looked for. @param {string} programs */
function addWindowsRuntime(programs) {
  const library = readdirSync(programs, { recursive: true }).map(String).find(isReaderLibrary);
  const files = WINDOWS_RUNTIME.map(name => `${name}.dll`);
  if (!library || !files.every(name => existsSync(join(WINDOWS_SYSTEM, name)))) {
    giveUp('Install Microsoft’s Visual C++ runtime on this computer: the package brings it along.');
  }
  for (const name of files) copyFileSync(join(WINDOWS_SYSTEM, name), join(programs, dirname(library), name));
}

/** @param {string} path */
function isReaderLibrary(path) {
  return basename(path) === 'onnxruntime.dll';
}

/** Refuses a Node.js from a package manager: other computers lack what it shares with other programs. */
function requireOwnNode() {
  const { node } = process.versions;
  const isShared = Object.entries(process.config.variables).some(
    ([name, value]) => name.startsWith('node_shared') && String(value) === 'true',
  );
  if (isShared || Number.parseInt(node, 10) < 22) {
    giveUp(
      `The package brings this Node.js (${node}) along: make it with one from nodejs.org, 22.12 or later.`,
    );
  }
}

async function makePackage() {
  requireOwnNode();
  setUpPackages();
  await buildAll();
  const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
  const { ZARVO_UPDATE_FEED: feed, ZARVO_UPDATE_KEY: keyFile } = process.env;
  const key = keyFile ? createPrivateKey(readFileSync(keyFile)) : null;
  const publicKey = key && createPublicKey(key).export({ type: 'spki', format: 'pem' }).toString();

  const output = join('dist', 'package');
  rmSync(join(root, output), { recursive: true, force: true });
  const folder = join(root, output, PACKAGE_FOLDER);
  mkdirSync(folder, { recursive: true });
  layOutPackage(folder, { version, ...(publicKey && { updates: { feed, publicKey } }) });
  await addReaderPackages(join(folder, version));
  if (process.platform === 'darwin') addApplication(dirname(folder));

  const [whole = ''] = PACKAGE_FOLDER.split('/');
  // Each system opens its own kind of archive by a double click.
  const isZip = process.platform === 'win32';
  const file = `zarvo-${version}-${SYSTEM}.${isZip ? 'zip' : 'tar.gz'}`;
  const archive = join(output, file);
  if (!runs(TAR, [isZip ? '-acf' : '-czf', archive, '-C', output, whole])) {
    giveUp('The package could not be written.');
  }
  rmSync(join(root, output, whole), { recursive: true });
  if (key) {
    const release = signRelease({ version, file, archive: readFileSync(join(root, archive)) }, key);
    writeFileSync(join(root, output, `${SYSTEM}.json`), JSON.stringify(release, null, 2));
  }
  console.log(`${archive}: ${Math.round(statSync(join(root, archive)).size / 1e6)} MB`);
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await makePackage();
