import { copyFile } from 'node:fs/promises';
import { type BooksDatabase, openReadOnly, openWritable, run } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { useKeptLogins } from '../gst-portal/kept-logins';
import { openControlDatabase } from '../schema';
import { carryRecords } from './carry-records';
import { isDamage } from './damage';
import { beginFile, fileAt, portalFile, putAside, putInPlace, recordsFile } from './file-place';
import { PageFiles } from './page-files';
import { type RecordsState, readState } from './records-copy';
import { takeOverPages } from './take-over';

export interface RecordsOptions {
  /** The folder of everything that the service keeps. */
  folder: string;
  busyPatienceMs: number;
}

export interface OpenRecords {
  database: BooksDatabase;
  pages: PageFiles;
}

interface CopiedRecords extends OpenRecords {
  /** The state of the records that the copy has; null without a usable copy. */
  copied: RecordsState | null;
}

export interface RescueOptions extends RecordsOptions {
  /** Aborted when nobody waits for the records any more. */
  signal: AbortSignal;
  /** The copy of the records, outside the folder; none where nobody wants one. */
  copy: string | null;
  /** Until when each main device counts as online. */
  leasesUntil(): string;
}

export const UNREADABLE =
  'The accounts of this service cannot be read, and neither can their copy. Whoever runs it can put back a copy of its data folder.';

/** Opens accounts and backups as they lie there. */
export function openRecords({ folder, busyPatienceMs }: RecordsOptions): OpenRecords {
  const database = openControlDatabase(recordsFile(folder), busyPatienceMs);
  const pages = new PageFiles({ folder, records: database, busyPatienceMs });
  return { database, pages };
}

/** Opens the records after a look at all of them, and from their copy where that has what they lack. */
export async function openSoundRecords(options: RescueOptions): Promise<CopiedRecords> {
  const file = recordsFile(options.folder);
  await takeOverPages(options);
  const found = examine(file, openWritable);
  const copied = options.copy ? examineCopy(options.copy, found) : 'missing';
  if (options.copy && typeof copied === 'object') {
    if (typeof found === 'string') {
      console.error(`The accounts in ${file} are ${found}. Their copy takes their place: ${options.copy}`);
      await rebuild(options, options.copy, false);
    } else if (found.id === copied.id && found.revision < copied.revision) {
      console.error(`The accounts in ${file} are older than their copy, which takes their place.`);
      await rebuild(options, options.copy, true);
    }
  } else if (found === 'damaged' || (found === 'missing' && copied === 'damaged')) {
    throw new Refusal(503, UNREADABLE);
  }
  const opened = openRecords(options);
  // All leases begin anew: main devices had nobody to tell that they are there, and a power cut may have taken what
  // they told last.
  run(opened.database, 'UPDATE stores SET lease_expires_at = ? WHERE epoch > 0', options.leasesUntil());
  return { ...opened, copied: typeof copied === 'object' ? copied : null };
}

type Found = RecordsState | 'damaged' | 'missing';

/** Looks what the copy has. One that can't be reached stands in nobody's way where the records are sound. */
function examineCopy(copy: string, records: Found): Found {
  try {
    return examine(copy, openReadOnly);
  } catch (error) {
    if (typeof records === 'string') throw error;
    return 'missing';
  }
}

function examine(file: string, open: (file: string) => BooksDatabase): Found {
  if (!fileAt(file)) return 'missing';
  try {
    const database = open(file);
    try {
      if (database.pragma('integrity_check(1)', { simple: true }) !== 'ok') return 'damaged';
      // A database without a version was ended before it had its tables.
      if (database.pragma('user_version', { simple: true }) === 0) return 'missing';
      return readState(database);
    } finally {
      database.close();
    }
  } catch (error) {
    if (isDamage(error)) return 'damaged';
    throw error;
  }
}

/** Rows that older records may still have and that their copy never had. */
const UNCOPIED_ROWS = {
  backups: 'ledger IN (SELECT id FROM main.ledgers)',
  bill_reads: 'store IN (SELECT id FROM main.stores)',
  wallet_entries: 'number NOT IN (SELECT number FROM main.wallet_entries)',
};

/** Makes the records anew from their copy. Restore points stay where the old records can still be read. */
async function rebuild(options: RescueOptions, copy: string, isOldReadable: boolean): Promise<void> {
  const file = recordsFile(options.folder);
  const made = beginFile(file);
  await copyFile(copy, made);
  const database = openControlDatabase(made, options.busyPatienceMs);
  try {
    if (isOldReadable) {
      await carryRecords(database, { from: file, tables: Object.keys(UNCOPIED_ROWS), only: UNCOPIED_ROWS });
    }
    if (!fileAt(portalFile(options.folder))) useKeptLogins(database);
  } finally {
    database.close();
  }
  if (!isOldReadable) putAside(file);
  putInPlace(made, file);
}
