import { BACKUP_PAGE_BYTES, type BackupKind, type BackupRecord } from '@zarvo/native-contract/backup-record';
import { DIGEST_BYTES, type NewBackup, PAGES_MISSING } from '@zarvo/native-contract/control/backups';
import { RequestFailure } from '@zarvo/service/request-failure';
import type { ControlClient } from '../outside/control-client';
import type { Snapshot } from './snapshot';

/**
 * 2 MiB, also of what is fetched: a broken line costs little, and a service without room for all ends the longest
 * first.
 */
export const PAGES_AT_A_TIME = 512;
/** The service may throw away pages of old backups between the question and the registration. */
const MAX_ROUNDS = 3;

interface UploadedBackup {
  kind: Exclude<BackupKind, 'seed' | 'imported'>;
  epoch: number;
  capturedAt: Date;
  /** The company's town; empty or absent where the backup isn't to change what the service calls it by. */
  place?: string;
}

const NO_PAGES = Buffer.alloc(0);

type Progress = (done: number, total: number) => void;

interface Sending {
  /** The page list of a backup that the service has: it is asked only for what has changed since. */
  known?: Uint8Array;
  progress?: Progress;
}

/** Sends the pages that the service lacks, then registers the backup. */
export async function uploadSnapshot(
  client: ControlClient,
  snapshot: Snapshot,
  { kind, epoch, capturedAt, place }: UploadedBackup,
  { known = NO_PAGES, progress = () => undefined }: Sending = {},
): Promise<BackupRecord> {
  const backup: NewBackup = {
    epoch,
    kind,
    sha256: snapshot.sha256,
    source_size: snapshot.size,
    captured_at: capturedAt.toISOString(),
    ...(place && { place }),
  };
  for (let round = 1; ; round += 1) {
    // Whatever the service has lost since, it misses when the backup is registered.
    await sendMissingPages(client, snapshot, round === 1 ? known : NO_PAGES, progress);
    try {
      return await client.registerBackup(backup, snapshot.pageList);
    } catch (error) {
      const isIncomplete = error instanceof RequestFailure && error.reason === PAGES_MISSING;
      if (!isIncomplete || round === MAX_ROUNDS) throw error;
    }
  }
}

async function sendMissingPages(
  client: ControlClient,
  snapshot: Snapshot,
  known: Uint8Array,
  progress: Progress,
): Promise<void> {
  const { pageList } = snapshot;
  const places = new Map<string, number>();
  for (let start = 0; start < pageList.length; start += DIGEST_BYTES) {
    const end = start + DIGEST_BYTES;
    if (end <= known.length && pageList.compare(known, start, end, start, end) === 0) continue;
    places.set(pageList.toString('latin1', start, end), start / DIGEST_BYTES);
  }
  if (places.size === 0) return;
  const missing = digestTexts(await client.missingPages(Buffer.from([...places.keys()].join(''), 'latin1')));
  const pages = [...new Set(missing)].flatMap(digest => places.get(digest) ?? []);
  const total = pages.length * BACKUP_PAGE_BYTES;
  for (let first = 0; first < pages.length; first += PAGES_AT_A_TIME) {
    progress(first * BACKUP_PAGE_BYTES, total);
    await client.sendPages(await snapshot.readPages(pages.slice(first, first + PAGES_AT_A_TIME)));
  }
  progress(total, total);
}

/** The digests of a list as texts, which can be looked up. */
export function digestTexts(list: Uint8Array): string[] {
  const bytes = Buffer.from(list.buffer, list.byteOffset, list.byteLength);
  return Array.from({ length: bytes.length / DIGEST_BYTES }, (_, index) =>
    bytes.toString('latin1', index * DIGEST_BYTES, (index + 1) * DIGEST_BYTES),
  );
}
