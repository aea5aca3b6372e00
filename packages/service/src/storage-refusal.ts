import { isDataDiskFull } from './disk-room';
import type { HttpAnswer } from './http-message';
import { Refusal } from './refusal';
import { refusalAnswer } from './routes';

/** What went wrong with the disk or the database on it. */
type StorageTrouble = 'full' | 'busy' | 'damaged' | 'failing' | 'protected' | 'forbidden';

/** Codes of SQLite and of the operating system; SQLite's go on with details, such as SQLITE_IOERR_READ. */
const TROUBLES: [codes: RegExp, trouble: StorageTrouble][] = [
  [/^(SQLITE_FULL|ENOSPC|EDQUOT)/, 'full'],
  [/^SQLITE_(BUSY|LOCKED)/, 'busy'],
  [/^SQLITE_(CORRUPT|NOTADB)/, 'damaged'],
  [/^(SQLITE_IOERR|SQLITE_CANTOPEN|EIO)/, 'failing'],
  [/^(SQLITE_READONLY|EROFS)/, 'protected'],
  [/^(EACCES|EPERM)/, 'forbidden'],
];

const STATUS: Partial<Record<StorageTrouble, number>> = { full: 507, busy: 503 };

export type StorageSentences = Record<StorageTrouble, string>;

/** What lies on the disk tells which one it is: the service's needn't be that of the shop. */
export function sentencesAbout(content: string, outcome = ''): StorageSentences {
  return {
    full: `The disk with ${content} is full${outcome}: make room on it, then try again.`,
    busy: `Another program is using ${content}${outcome}: try again in a moment.`,
    damaged: `The disk does not give back ${content} as stored.`,
    failing: `The disk with ${content} does not answer as it should. Restart the computer; if this comes again, the disk needs replacing.`,
    protected: `The disk with ${content} takes no changes${outcome}: remove its write protection.`,
    forbidden:
      'This user of the computer may not work with the files in that folder. Its owner can allow it.',
  };
}

const DAMAGED_BOOKS =
  'These books are damaged on this disk. A backup brings them back: restore one in Devices and backups.';
const ABOUT_BOOKS: StorageSentences = { ...sentencesAbout('these books'), damaged: DAMAGED_BOOKS };

/** For what the user has just entered, and for nothing else. */
export const ABOUT_SAVES: StorageSentences = {
  ...sentencesAbout('these books', '. Nothing was saved'),
  damaged: DAMAGED_BOOKS,
};

/** Null for whatever the disk and the database have no part in. */
export function storageTrouble(error: unknown): StorageTrouble | null {
  if (!(error instanceof Error) || !('code' in error)) return null;
  const code = String(error.code);
  const trouble = TROUBLES.find(([codes]) => codes.test(code))?.[1] ?? null;
  // SQLite says so too where a full disk has no room for what it keeps beside the database.
  return trouble === 'failing' && isDataDiskFull() ? 'full' : trouble;
}

/** The sentence that an error has for the user: its own, or what to do about the disk; null where there is none. */
export function refusalOf(error: unknown, sentences = ABOUT_BOOKS): Refusal | null {
  if (error instanceof Refusal) return error;
  const trouble = storageTrouble(error);
  return trouble && new Refusal(STATUS[trouble] ?? 500, sentences[trouble]);
}

/** What the caller is told of any error. */
export function errorAnswer(error: unknown, sentences?: StorageSentences): HttpAnswer {
  const refusal = refusalOf(error, sentences);
  return refusalAnswer(refusal ?? new Refusal(500, 'Something went wrong here. Please try again.'));
}
