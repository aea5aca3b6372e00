import type { BackupKind } from '@zarvo/native-contract/backup-record';
import { run } from '@zarvo/service/database';
import { recordBackup } from '../backups/backups';
import { keepPages, sha256 } from '../backups/pages';
import { type ControlRecords, timeText } from '../control';
import { newId } from '../secrets';
import { atOnce } from '../steps';

/** Adds a year with a backup of its first books: every device installs the year from one. */
export function addYear(
  control: ControlRecords,
  store: string,
  year: { start: string; end: string },
  books: Buffer,
): string {
  const ledger = newId();
  run(
    control.database,
    'INSERT INTO ledgers (id, store, fy_start, fy_end) VALUES (?, ?, ?, ?)',
    ledger,
    store,
    year.start,
    year.end,
  );
  keepBooks(control, { store, ledger, kind: 'seed' }, books);
  return ledger;
}

/** Keeps the pages of large books ahead of their backup: other calls of a running service get their turn in between. */
export function keepPagesInParts(control: ControlRecords, store: string, books: Buffer): void {
  atOnce(keepPages(control, store, books));
}

/** Keeps books that the service has made itself as a backup of their year. */
export function keepBooks(
  control: ControlRecords,
  of: { store: string; ledger: string; kind: BackupKind },
  books: Buffer,
): void {
  const backup = {
    ...of,
    device: '',
    epoch: 0,
    handoff: '',
    sha256: sha256(books).toString('hex'),
    source_size: books.length,
    captured_at: timeText(control),
  };
  recordBackup(control, backup, atOnce(keepPages(control, of.store, books)));
}
