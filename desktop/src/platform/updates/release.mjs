import { createHash, sign, verify } from 'node:crypto';
import { join } from 'node:path';

// What a package and its updater agree on. Packages are made by a plain script, so this is one too.

/**
 * The system that a package is for: each has packages of its own, and a record in the feed that tells of the newest.
 */
export const SYSTEM = `${process.platform}-${process.arch}`;

/** Where Windows keeps its own programs and libraries. */
export const WINDOWS_SYSTEM = join(process.env.SystemRoot ?? 'C:\\Windows', 'System32');

/**
 * The program that packs archives. Windows' own reads and writes zip files, too, but Git brings another one, which some
 * shells find first.
 */
export const TAR = process.platform === 'win32' ? join(WINDOWS_SYSTEM, 'tar.exe') : 'tar';

/** Where a package lies in its archive: on macOS in an application, which is a folder with these two in it. */
export const PACKAGE_FOLDER = process.platform === 'darwin' ? 'Zarvo.app/Contents/MacOS' : 'zarvo';

/** The file that a package is started by, whatever version lies beside it. */
export const START_FILE = process.platform === 'win32' ? 'Start Zarvo.exe' : 'zarvo';

/** In the package's folder: the version that the next start takes. */
export const CURRENT_FILE = 'current';

/**
 * @typedef {{ version: string, system: string, file: string, size: number, sha256: string }} Release
 * @typedef {Release & { signature: string }} SignedRelease
 */

/** @param {Release} release */
function signedBytes({ version, system, file, size, sha256 }) {
  return Buffer.from(JSON.stringify([version, system, file, size, sha256]));
}

/**
 * @param {{ version: string, file: string, archive: Uint8Array }} made
 * @param {import('node:crypto').KeyObject} privateKey
 * @returns {SignedRelease}
 */
export function signRelease({ version, file, archive }, privateKey) {
  const sha256 = createHash('sha256').update(archive).digest('hex');
  const release = { version, system: SYSTEM, file, size: archive.length, sha256 };
  return { ...release, signature: sign(null, signedBytes(release), privateKey).toString('base64') };
}

/** @param {SignedRelease} release @param {import('node:crypto').KeyObject} publicKey */
export function isSigned(release, publicKey) {
  return verify(null, signedBytes(release), publicKey, Buffer.from(String(release.signature), 'base64'));
}
