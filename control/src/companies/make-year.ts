import { mkdtemp, readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type CountedStock, makeNextYear, type NextYear, yearAfter } from '@zarvo/engine/next-year';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import { row } from '@zarvo/service/database';
import { discard } from '@zarvo/service/held-files';
import { Refusal } from '@zarvo/service/refusal';
import { formatDate } from '@zarvo/values/format';
import { readBackup, readBackupPageList } from '../backups/backups';
import { putTogether } from '../backups/put-together';
import { type ControlRecords, inOneStep } from '../control';
import { addYear, keepPagesInParts } from './years';

export interface YearOrder {
  store: string;
  closingStock?: CountedStock | undefined;
}

export interface MadeYear extends NextYear {
  company: string;
  /** When the backup was made from which the year comes. */
  takenAt: string;
}

interface Ledger {
  id: string;
  fy_start: string;
  fy_end: string;
}

const DAY_MS = 86_400_000;
/** How long before its first day a year may be made: one made by mistake can't be taken away again. */
const LONGEST_AHEAD_MS = 92 * DAY_MS;

/** Makes a company's next year from the newest backup of its last one, beside a service that may be running. */
export async function makeYear(control: ControlRecords, order: YearOrder): Promise<MadeYear> {
  const { store, closingStock } = order;
  const company = row<{ trade_name: string }>(
    control.database,
    'SELECT trade_name FROM stores WHERE id = ?',
    store,
  );
  if (!company) throw new Refusal(404, 'There is no company with this id.');
  const old = lastYear(control, store);

  const folder = await mkdtemp(join(tmpdir(), 'zarvo-next-year-'));
  try {
    const from = await fetchLatest(control, store, old, join(folder, 'old.db'));
    const file = join(folder, 'next.db');
    const made = makeNextYear(from.file, file, { closingStock });
    const books = await readFile(file);
    keepPagesInParts(control, store, books);
    inOneStep(control, () => {
      refuseDuringMove(control, store);
      // Making the books takes a while, in which somebody may have made them, too.
      lastYear(control, store);
      addYear(control, store, made.year, books);
    });
    return { ...made, company: company.trade_name, takenAt: from.takenAt };
  } finally {
    await discard(folder, { recursive: true });
  }
}

/** Finds the year from which the next one is made; refuses where that one is there already. */
function lastYear(control: ControlRecords, store: string): Ledger {
  const last = row<Ledger>(
    control.database,
    'SELECT id, fy_start, fy_end FROM ledgers WHERE store = ? ORDER BY fy_start DESC',
    store,
  );
  if (!last) throw new Refusal(409, 'This company has no books.');
  if (beginningAfter(last) - control.now() > LONGEST_AHEAD_MS) {
    throw new Refusal(409, `This company has its books up to ${formatDate(last.fy_end)} already.`);
  }
  return last;
}

async function fetchLatest(
  control: ControlRecords,
  store: string,
  ledger: Ledger,
  file: string,
): Promise<{ file: string; takenAt: string }> {
  const backup = readBackup(control, store, ledger.id, 'latest');
  refuseRepeat(control, ledger, backup);
  const whole = await putTogether(control, store, readBackupPageList(control, store, backup.id), file);
  if (whole !== backup.sha256) throw new Refusal(500, 'The newest backup is damaged. Back up again.');
  return { file, takenAt: backup.captured_at };
}

/** A command that is given twice by mistake makes one year, and not also the one after that. */
function refuseRepeat(control: ControlRecords, old: Ledger, { kind, captured_at }: BackupRecord): void {
  const isAhead = beginningAfter(old) > control.now();
  const isNew = kind === 'seed' && Date.parse(captured_at) > control.now() - DAY_MS;
  if (!isAhead || !isNew) return;
  throw new Refusal(
    409,
    `The books from ${formatDate(old.fy_start)} have only just been made. The year after them can be made once they are in use, or tomorrow.`,
  );
}

function beginningAfter({ fy_start: start, fy_end: end }: Ledger): number {
  return Date.parse(yearAfter({ start, end }).start);
}

/**
 * Refuses a new year while the main device is being moved: the device that takes over expects the years that there
 * were.
 */
function refuseDuringMove(control: ControlRecords, store: string): void {
  if (row(control.database, "SELECT 1 FROM stores WHERE id = ? AND handoff <> ''", store)) {
    throw new Refusal(409, 'The main device is being moved. Try again once the move has ended.');
  }
}
