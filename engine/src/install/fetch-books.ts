import { closeSync, existsSync, fsyncSync, openSync, readSync, writeSync } from 'node:fs';
import { BACKUP_PAGE_BYTES } from '@zarvo/native-contract/backup-record';
import { retrying } from '@zarvo/native-runtime/retrying';
import { Refusal } from '@zarvo/service/refusal';
import { digestFile, pageDigest } from '../backup/snapshot';
import { digestTexts, PAGES_AT_A_TIME } from '../backup/upload';
import type { ControlClient } from '../outside/control-client';
import type { TellProgress } from './tell-progress';

/** A restore of an hour doesn't begin again for one answer that was cut. */
const RETRIES_MS = [1_000, 5_000];

interface FetchOptions {
  client: ControlClient;
  backupId: string;
  root: string;
  /** The books that are there: pages that are the same needn't be fetched. */
  old: string;
  target: string;
  tell: TellProgress;
}

/** Puts the backup's file together beside the old books. */
export async function fetchBooks({ client, backupId, root, old, target, tell }: FetchOptions): Promise<void> {
  tell('checking', 0, 0);
  const pageList = await retrying(RETRIES_MS, () => client.pageList(backupId));
  if (pageDigest(pageList).toString('hex') !== root)
    throw new Refusal(502, 'The backup is not the one asked for.');

  const file = openSync(target, 'w', 0o600);
  try {
    const missing = await copyKnownPages(digestTexts(pageList), old, file);
    await fetchPages(client, missing, file, tell);
    fsyncSync(file);
  } finally {
    closeSync(file);
  }

  // Each page's digest is in the list and the list's is the root, so this compares the whole file as it is on disk.
  tell('verifying', 0, pageList.length);
  if ((await digestFile(target)).root !== root) {
    throw new Refusal(500, 'The backup did not reach this disk whole; existing data has been retained');
  }
}

/** Returns where the other pages belong, by their digests. */
async function copyKnownPages(digests: string[], old: string, file: number): Promise<Map<string, number[]>> {
  const missing = new Map<string, number[]>();
  const known = new Map<string, number>();
  for (const [page, digest] of digestTexts(await readDigests(old)).entries()) known.set(digest, page);
  const source = known.size ? openSync(old, 'r') : null;
  const page = Buffer.alloc(BACKUP_PAGE_BYTES);
  for (const [index, digest] of digests.entries()) {
    const position = known.get(digest);
    if (source !== null && position !== undefined) {
      readSync(source, page, 0, BACKUP_PAGE_BYTES, position * BACKUP_PAGE_BYTES);
      writeSync(file, page, 0, BACKUP_PAGE_BYTES, index * BACKUP_PAGE_BYTES);
      continue;
    }
    const places = missing.get(digest);
    if (places) places.push(index);
    else missing.set(digest, [index]);
  }
  if (source !== null) closeSync(source);
  return missing;
}

/** Where the old books are gone, or the disk no longer gives them back, all pages are fetched. */
async function readDigests(old: string): Promise<Uint8Array> {
  if (!existsSync(old)) return Buffer.alloc(0);
  return digestFile(old).then(
    ({ pageList }) => pageList,
    () => Buffer.alloc(0),
  );
}

async function fetchPages(
  client: ControlClient,
  missing: Map<string, number[]>,
  file: number,
  tell: TellProgress,
): Promise<void> {
  const wanted = [...missing.entries()];
  const total = wanted.length * BACKUP_PAGE_BYTES;
  const batchAt = (first: number) => wanted.slice(first, first + PAGES_AT_A_TIME);
  const ask = async (first: number) => {
    const digests = batchAt(first).map(([digest]) => digest);
    const asked = Buffer.from(digests.join(''), 'latin1');
    return asked.length ? retrying(RETRIES_MS, () => client.readPages(asked)) : asked;
  };
  let coming = ask(0);
  for (let first = 0; first < wanted.length; first += PAGES_AT_A_TIME) {
    tell('downloading', first * BACKUP_PAGE_BYTES, total);
    // Asked for while these come: the line to a far service would stand still between two answers.
    const next = ask(first + PAGES_AT_A_TIME);
    // Nobody waits for it where these fail.
    next.catch(() => undefined);
    const bytes = await coming;
    coming = next;
    for (const [index, [digest, places]] of batchAt(first).entries()) {
      const page = bytes.subarray(index * BACKUP_PAGE_BYTES, (index + 1) * BACKUP_PAGE_BYTES);
      if (pageDigest(page).toString('latin1') !== digest) {
        throw new Refusal(502, 'This backup is damaged. Open another one.');
      }
      for (const place of places) writeSync(file, page, 0, page.length, place * BACKUP_PAGE_BYTES);
    }
  }
  tell('downloading', total, total);
}
