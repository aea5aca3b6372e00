import { Refusal } from './refusal';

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

const REFUSALS: Record<StorageTrouble, [status: number, sentence: string]> = {
  full: [507, 'The disk is full. Nothing was saved: make room on it, then try again.'],
  busy: [503, 'Another program is using these books. Nothing was saved: try again in a moment.'],
  damaged: [
    500,
    'These books are damaged on this disk. A backup brings them back: restore one in Devices and backups.',
  ],
  failing: [
    500,
    'The disk with these books does not answer as it should. Restart the computer; if this comes again, the disk needs replacing.',
  ],
  protected: [
    500,
    'The disk with these books takes no changes. Nothing was saved: remove its write protection.',
  ],
  forbidden: [
    500,
    'This user of the computer may not work with the files in that folder. Its owner can allow it.',
  ],
};

/** Null for whatever the disk and the database have no part in. */
export function storageTrouble(error: unknown): StorageTrouble | null {
  if (!(error instanceof Error) || !('code' in error)) return null;
  const code = String(error.code);
  return TROUBLES.find(([codes]) => codes.test(code))?.[1] ?? null;
}

/**
 * The sentence that an error has for the user: its own, or what to do about the disk; null where there is none.
 * `damaged` replaces the one about damaged books.
 */
export function refusalOf(error: unknown, damaged?: string): Refusal | null {
  if (error instanceof Refusal) return error;
  const trouble = storageTrouble(error);
  if (!trouble) return null;
  const [status, sentence] = REFUSALS[trouble];
  return new Refusal(status, trouble === 'damaged' && damaged ? damaged : sentence);
}
