import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { lstat, readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import { isSha256 } from '@zarvo/native-contract/identifier';
import { findReplacedBooks } from '@zarvo/native-contract/replaced-books';
import type { Installation } from '@zarvo/native-runtime/native-host';
import { isMissingFile, readTextIfThere, writeFileSafely } from '@zarvo/service/safe-file';
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';

// A year's folder: the books in data.db, and in installation.json what they are a copy of.

const MAX_BOOKS_BYTES = 2 ** 32;

/** Reads the record of a year's folder; null when nothing is installed. */
export async function readInstallation(folder: string): Promise<Installation | 'damaged' | null> {
  const text = await readTextIfThere(join(folder, 'installation.json'));
  if (text === null) return null;
  const record = readJson(text);
  return isInstallation(record) ? record : 'damaged';
}

function isInstallation(record: unknown): record is Installation {
  return isRecord(record) && typeof record.epoch === 'number' && typeof record.writable === 'boolean';
}

interface InstalledBooks {
  ledgerId: string;
  epoch: number;
  /** Whether this computer has written them as the main device. */
  writable: boolean;
  /** The last backup that was made of these books, or the one that they began with. */
  backupId: string;
}

/** The years of a company that this computer has. */
export async function findBooks(company: string): Promise<InstalledBooks[]> {
  const years = await readdir(company).catch(() => []);
  const found = await Promise.all(
    years.map(async ledgerId => {
      const folder = join(company, ledgerId);
      const installed = await readInstallation(folder).catch(() => null);
      if (installed === null || installed === 'damaged' || !(await hasBooks(folder))) return [];
      const last = readJson(await readFile(join(folder, 'backup.json'), 'utf8').catch(() => ''));
      const backupId = isRecord(last) && typeof last.id === 'string' ? last.id : installed.backupId;
      return [{ ledgerId, epoch: installed.epoch, writable: installed.writable, backupId }];
    }),
  );
  return found.flat();
}

export function writeInstallation(folder: string, installation: Installation): Promise<void> {
  return writeFileSafely(join(folder, 'installation.json'), JSON.stringify(installation));
}

export function requireWholeRecord({ root, sha256, source_size }: BackupRecord): void {
  const faults = {
    root: !isSha256(root),
    sha256: !isSha256(sha256),
    source_size: !(source_size > 0 && source_size <= MAX_BOOKS_BYTES),
  };
  const [field] = Object.entries(faults).find(([, isFaulty]) => isFaulty) ?? [];
  if (field) throw new Error(`Backup metadata is invalid (${field})`);
}

/** Whether the folder's books are that backup, byte for byte. */
export async function matchesBackup(folder: string, { sha256, source_size }: BackupRecord): Promise<boolean> {
  const books = join(folder, 'data.db');
  const journals = await Promise.all(['-wal', '-journal'].map(name => fileSize(books + name)));
  if (journals.some(size => size !== null) || (await fileSize(books)) !== source_size) return false;
  const digest = createHash('sha256');
  await pipeline(createReadStream(books), digest);
  return digest.digest('hex') === sha256;
}

export async function hasBooks(folder: string): Promise<boolean> {
  return (await fileSize(join(folder, 'data.db'))) !== null;
}

/** The path of the newest books of this device that those of another main device have replaced. */
export async function replacedBooksIn(folder: string): Promise<string | null> {
  const name = findReplacedBooks(await readdir(folder));
  return name ? join(folder, name) : null;
}

/** The size of a file; null for what is missing or no file. */
async function fileSize(file: string): Promise<number | null> {
  try {
    const entry = await lstat(file);
    return entry.isFile() ? entry.size : null;
  } catch (error) {
    if (isMissingFile(error)) return null;
    throw error;
  }
}
