import { type FileHandle, open } from 'node:fs/promises';
import { BACKUP_PAGE_BYTES, type BackupKind, type BackupRecord } from '@zarvo/native-contract/backup-record';
import { DIGEST_BYTES, type NewBackup, PAGES_MISSING } from '@zarvo/native-contract/control/backups';
import { RequestFailure } from '@zarvo/service/request-failure';
import type { ControlClient } from '../control-client';
import type { Snapshot } from './snapshot';

/** 2 MiB: what has arrived stays there, so a broken line costs little. */
const PAGES_PER_UPLOAD = 512;
/** The service may throw away pages of old backups between the question and the registration. */
const MAX_ROUNDS = 3;

interface UploadedBackup {
  kind: Exclude<BackupKind, 'seed' | 'imported'>;
  epoch: number;
  capturedAt: Date;
}

export type Progress = (done: number, total: number) => void;

/** Sends the pages that the service lacks, then registers the backup. */
export async function uploadSnapshot(
  client: ControlClient,
  snapshot: Snapshot,
  { kind, epoch, capturedAt }: UploadedBackup,
  progress: Progress = () => undefined,
): Promise<BackupRecord> {
  const backup: NewBackup = {
    epoch,
    kind,
    sha256: snapshot.sha256,
    source_size: snapshot.size,
    captured_at: capturedAt.toISOString(),
  };
  for (let round = 1; ; round += 1) {
    await sendMissingPages(client, snapshot, progress);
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
  progress: Progress,
): Promise<void> {
  const missing = digestTexts(await client.missingPages(snapshot.pageList));
  const wanted = new Set(missing);
  const total = wanted.size * BACKUP_PAGE_BYTES;
  const pages: number[] = [];
  for (const [page, digest] of digestTexts(snapshot.pageList).entries()) {
    if (wanted.delete(digest)) pages.push(page);
  }

  const file = await open(snapshot.file);
  try {
    for (let first = 0; first < pages.length; first += PAGES_PER_UPLOAD) {
      progress(first * BACKUP_PAGE_BYTES, total);
      await client.sendPages(await readPagesOf(file, pages.slice(first, first + PAGES_PER_UPLOAD)));
    }
    progress(total, total);
  } finally {
    await file.close();
  }
}

async function readPagesOf(file: FileHandle, pages: number[]): Promise<Buffer> {
  const bytes = Buffer.alloc(pages.length * BACKUP_PAGE_BYTES);
  for (const [index, page] of pages.entries()) {
    await file.read(bytes, index * BACKUP_PAGE_BYTES, BACKUP_PAGE_BYTES, page * BACKUP_PAGE_BYTES);
  }
  return bytes;
}

/** The digests of a list as texts, which can be looked up. */
export function digestTexts(list: Uint8Array): string[] {
  const bytes = Buffer.from(list.buffer, list.byteOffset, list.byteLength);
  return Array.from({ length: bytes.length / DIGEST_BYTES }, (_, index) =>
    bytes.toString('latin1', index * DIGEST_BYTES, (index + 1) * DIGEST_BYTES),
  );
}
