import { BACKUP_PAGE_BYTES, type BackupKind, type BackupRecord } from '@zarvo/native-contract/backup-record';
import { DIGEST_BYTES, type NewBackup } from '@zarvo/native-contract/control/backups';
import { commitUnsynced, row, rows, run } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { requirePrimary } from '../accounts/primary';
import { type Control, type ControlRecords, inOneStep, timeText } from '../control';
import { syncJournal, syncJournalNow } from '../records/sync-journal';
import { newId } from '../secrets';
import { atOnce, inSteps, type Steps } from '../steps';
import { readStore, type Store } from '../stores';
import { placePages, readPageList, sha256 } from './pages';
import { requireWhole } from './put-together';
import { retentionOf } from './retention';

const NO_SUCH_BACKUP = 'There is no such backup of this year.';

type BackupRow = Omit<BackupRecord, 'verification_status' | 'retention' | 'pinned'> & {
  number: number;
  page_list: number;
  pinned: number;
};

/** Finds a backup by its id, or by "latest", which leaves out what a user has just replaced by a restore. */
export function readBackup(
  control: ControlRecords,
  store: string,
  ledger: string | undefined,
  id: string,
): BackupRecord {
  if (ledger === undefined) return recordOf(control, findInStore(control, store, id));
  requireLedger(control, store, ledger);
  const [row] =
    id === 'latest'
      ? findBackups(control, "ledger = ? AND kind <> 'before_restore' ORDER BY number DESC LIMIT 1", ledger)
      : findBackups(control, 'ledger = ? AND id = ?', ledger, id);
  if (row) return recordOf(control, row);
  throw new Refusal(404, id === 'latest' ? 'This year has no verified backup yet.' : NO_SUCH_BACKUP);
}

export function listBackups(
  control: Control,
  store: string,
  ledger: string,
  page: { limit: number; before?: number | undefined },
): { items: BackupRecord[]; next_cursor: string } {
  requireLedger(control, store, ledger);
  const rows = findBackups(
    control,
    'ledger = ? AND number < ? ORDER BY number DESC LIMIT ?',
    ledger,
    page.before ?? Number.MAX_SAFE_INTEGER,
    page.limit + 1,
  );
  const items = rows.slice(0, page.limit);
  const last = rows.length > page.limit ? items.at(-1) : undefined;
  return { items: items.map(row => recordOf(control, row)), next_cursor: last ? String(last.number) : '' };
}

export function readBackupPageList(control: ControlRecords, store: string, id: string): Buffer {
  return atOnce(listPages(control, store, id));
}

export function listPages(control: ControlRecords, store: string, id: string): Steps<Buffer> {
  const { ledger_id: ledger, page_list: list } = findInStore(control, store, id);
  return readPageList(control, { store, ledger, list });
}

function findInStore(control: ControlRecords, store: string, id: string): BackupRow {
  const [row] = findBackups(
    control,
    'id = ? AND ledger IN (SELECT id FROM ledgers WHERE store = ?)',
    id,
    store,
  );
  if (!row) throw new Refusal(404, NO_SUCH_BACKUP);
  return row;
}

/** Takes a backup in whose pages are all there; whether they make a whole file is looked at now and then. */
export async function registerBackup(
  control: Control,
  at: { store: string; ledger: string; device: string },
  backup: NewBackup,
  pages: Uint8Array,
): Promise<BackupRecord> {
  const pageList = Buffer.from(pages.buffer, pages.byteOffset, pages.length);
  requireLedger(control, at.store, at.ledger);
  requireBackupRight(control, at, backup);
  if (pageList.length / DIGEST_BYTES !== backup.source_size / BACKUP_PAGE_BYTES) {
    throw new Refusal(400, 'The page list does not have the length of this file.');
  }
  const [previous] = findBackups(control, 'ledger = ? ORDER BY number DESC LIMIT 1', at.ledger);
  await control.wholeChecks.look(
    { ledger: at.ledger, isNeeded: backup.kind !== 'auto' || !previous?.device },
    () => requireWhole(control, at.store, { pageList, sha256: backup.sha256 }),
  );
  const list = await inSteps(placePages(control, at, pageList, control.leftByDevicesBytes));
  await control.pages.use(at.store, syncJournal);
  const { database } = control;
  const record = commitUnsynced(database, () =>
    inOneStep(control, () => {
      // The main device may have changed while the pages were being looked at.
      const { handoff } = requireBackupRight(control, at, backup);
      followPlace(control, at, backup);
      const checked = { ...at, ...backup, handoff: backup.kind === 'final' ? handoff : '' };
      return noteBackup(control, checked, { root: sha256(pageList).toString('hex'), list });
    }),
  );
  await syncJournal(database);
  return record;
}

/** Calls a company that has moved by its new town, which its newest year knows. */
function followPlace(
  control: ControlRecords,
  at: { store: string; ledger: string },
  { kind, place }: NewBackup,
): void {
  if (!place || kind === 'before_restore') return;
  run(
    control.database,
    `UPDATE stores SET place = @place WHERE id = @store AND place <> @place
       AND @ledger = (SELECT id FROM ledgers WHERE store = @store ORDER BY fy_start DESC LIMIT 1)`,
    { place, store: at.store, ledger: at.ledger },
  );
}

interface CheckedBackup extends Omit<NewBackup, 'kind' | 'place'> {
  store: string;
  ledger: string;
  /** The id of the device that sends the backup; empty for the first one, which the service makes itself. */
  device: string;
  kind: BackupKind;
  /** The move that a final backup belongs to. */
  handoff: string;
}

/** Records a backup that the service has made itself. */
export function recordBackup(control: ControlRecords, backup: CheckedBackup, pageList: Buffer): BackupRecord {
  const list = atOnce(placePages(control, backup, pageList));
  control.pages.use(backup.store, syncJournalNow);
  return noteBackup(control, backup, { root: sha256(pageList).toString('hex'), list });
}

function noteBackup(
  control: ControlRecords,
  backup: CheckedBackup,
  { root, list }: { root: string; list: number },
): BackupRecord {
  const [previous] = findBackups(control, 'ledger = ? ORDER BY number DESC LIMIT 1', backup.ledger);
  const { lastInsertRowid } = run(
    control.database,
    `INSERT INTO backups
         (id, ledger, root, sha256, source_size, captured_at, kind, device, epoch, handoff, page_list)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    newId(),
    backup.ledger,
    root,
    backup.sha256,
    backup.source_size,
    likelyTime(control, backup.captured_at, previous?.captured_at ?? ''),
    backup.kind,
    backup.device,
    backup.epoch,
    backup.handoff,
    list,
  );
  const [row] = findBackups(control, 'number = ?', Number(lastInsertRowid));
  if (!row) throw new Error('The backup was not recorded.');
  return recordOf(control, row);
}

export function requireLedger(control: ControlRecords, store: string, ledger: string): void {
  const found = row(control.database, 'SELECT 1 FROM ledgers WHERE id = ? AND store = ?', ledger, store);
  if (!found) throw new Refusal(404, 'There is no such financial year in this company.');
}

/** Refuses all but the main device, and while that is being moved, all but what belongs to this stage of the move. */
function requireBackupRight(
  control: Control,
  at: { store: string; device: string },
  { kind, epoch }: NewBackup,
): Store {
  const store = readStore(control, at.store);
  requirePrimary(store, at.device, epoch);
  const fits = kind === 'final' ? store.status === 'frozen' : ['active', 'pending'].includes(store.status);
  if (!fits) throw new Refusal(409, 'The main device is being changed. Back up once that is done.');
  return store;
}

/** A device's clock may be wrong, but a newer backup must never look older than the one before it. */
function likelyTime(control: ControlRecords, told: string, previous: string): string {
  const now = timeText(control);
  const time = new Date(told).toISOString();
  return time >= previous && time <= now ? time : now;
}

function findBackups(
  control: ControlRecords,
  condition: string,
  ...values: (string | number)[]
): BackupRow[] {
  return rows<BackupRow>(
    control.database,
    `SELECT number, id, ledger AS ledger_id, root, sha256, source_size, captured_at, kind, source, pinned,
         device, epoch, page_list FROM backups WHERE ${condition}`,
    ...values,
  );
}

function recordOf(control: ControlRecords, row: BackupRow): BackupRecord {
  const { number: _number, page_list: _pageList, ...record } = row;
  return {
    ...record,
    verification_status: 'verified',
    pinned: row.pinned === 1,
    retention: retentionOf(row, control.now()),
  };
}
