import { createHash, hash } from 'node:crypto';
import { closeSync, openSync, writeSync } from 'node:fs';
import { parentPort, workerData } from 'node:worker_threads';
import Database from 'better-sqlite3';

// Puts the file of a backup together, in a thread of its own: that takes seconds with a large year. A plain script on
// Node's own modules, since a thread can't be started from what tests run.

/**
 * @typedef {{ pages: string, pageList: Uint8Array, file: string }} PutTogether The company's pages, which of them, and
 * the file to write
 * @typedef {{ kind: 'written', bytes: number }
 *   | { kind: 'whole', sha256: string, isDatabase: boolean }
 *   | { kind: 'lost', digests: Uint8Array }
 *   | { kind: 'failed', code: string, message: string }} PutTogetherNews "lost" names pages that are missing or damaged
 */

const DIGEST_BYTES = 32;
const PAGES_PER_STEP = 512;

try {
  tell(putTogether(workerData));
} catch (error) {
  if (!(error instanceof Database.SqliteError)) throw error;
  tell({ kind: 'failed', code: error.code, message: error.message });
}

/** @param {PutTogether} task @returns {PutTogetherNews} */
function putTogether({ pages, pageList, file }) {
  const source = new Database(pages, { readonly: true, fileMustExist: true });
  const target = openSync(file, 'wx', 0o600);
  const whole = createHash('sha256');
  const lost = [];
  try {
    const find = source.prepare('SELECT bytes FROM pages WHERE digest = ?').pluck();
    for (let start = 0; start < pageList.length; start += PAGES_PER_STEP * DIGEST_BYTES) {
      const found = [];
      for (const digest of digestsOf(pageList.subarray(start, start + PAGES_PER_STEP * DIGEST_BYTES))) {
        const page = /** @type {Buffer | undefined} */ (find.get(digest));
        if (page && hash('sha256', page, 'buffer').equals(digest)) found.push(page);
        else lost.push(digest);
      }
      const bytes = Buffer.concat(found);
      whole.update(bytes);
      writeSync(target, bytes);
      tell({ kind: 'written', bytes: bytes.length });
    }
  } finally {
    closeSync(target);
    source.close();
  }
  if (lost.length) return { kind: 'lost', digests: Buffer.concat(lost) };
  return { kind: 'whole', sha256: whole.digest('hex'), isDatabase: opensAsDatabase(file) };
}

/** @param {string} file */
function opensAsDatabase(file) {
  try {
    const database = new Database(file, { readonly: true, fileMustExist: true });
    try {
      database.prepare('SELECT count(*) FROM sqlite_schema').get();
      return true;
    } finally {
      database.close();
    }
  } catch {
    return false;
  }
}

/** @param {Uint8Array} list */
function digestsOf(list) {
  return Array.from({ length: list.length / DIGEST_BYTES }, (_, index) =>
    list.subarray(index * DIGEST_BYTES, (index + 1) * DIGEST_BYTES),
  );
}

/** @param {PutTogetherNews} news */
function tell(news) {
  parentPort?.postMessage(news);
}
