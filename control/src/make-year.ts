import { mkdtemp, readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type CountedStock, makeNextYear, type NextYear, yearAfter } from '@zarvo/engine/next-year';
import { row, rows } from '@zarvo/service/database';
import { discard } from '@zarvo/service/held-files';
import { Refusal } from '@zarvo/service/refusal';
import { formatDate } from '@zarvo/values/format';
import { readBackup, readBackupPageList } from './backups';
import { type ControlRecords, inOneStep } from './control';
import { putTogether } from './put-together';
import { addYear, keepBooks, keepPagesInParts } from './years';

export interface YearOrder {
  store: string;
  closingStock?: CountedStock | undefined;
  /** Brings late entries of the old year into the openings of the new one, which is there already. */
  renew: boolean;
}

export interface MadeYear extends NextYear {
  company: string;
  /** When the backups were made that it comes from; of the new year only for a renewal. */
  takenAt: string;
  renewedFrom: string;
}

interface Ledger {
  id: string;
  fy_start: string;
  fy_end: string;
}

/** A year made by mistake can't be taken away again. */
const LONGEST_AHEAD_MS = 92 * 86_400_000;

/** Makes a company's next year from the newest backup of its last one, beside a service that may be running. */
export async function makeYear(control: ControlRecords, order: YearOrder): Promise<MadeYear> {
  const { store, closingStock, renew } = order;
  const company = row<{ trade_name: string }>(
    control.database,
    'SELECT trade_name FROM stores WHERE id = ?',
    store,
  );
  if (!company) throw new Refusal(404, 'There is no company with this id.');
  const { old, next } = chooseYears(control, store, renew);

  const folder = await mkdtemp(join(tmpdir(), 'zarvo-next-year-'));
  try {
    const from = await fetchLatest(control, store, old, join(folder, 'old.db'));
    const inUse = next && (await fetchLatest(control, store, next, join(folder, 'in-use.db')));
    const file = join(folder, 'next.db');
    const made = makeNextYear(from.file, file, { closingStock, ...(inUse && { renew: inUse.file }) });
    const books = await readFile(file);
    keepPagesInParts(control, store, books);
    inOneStep(control, () => {
      refuseDuringMove(control, store);
      // Making the books takes a while, in which somebody may have run the command, too, or saved on.
      chooseYears(control, store, renew);
      if (next && inUse) requireNewest(control, store, next, inUse.id);
      if (next) keepBooks(control, { store, ledger: next.id, kind: 'imported' }, books);
      else addYear(control, store, made.year, books);
    });
    return {
      ...made,
      company: company.trade_name,
      takenAt: from.takenAt,
      renewedFrom: inUse?.takenAt ?? '',
    };
  } finally {
    await discard(folder, { recursive: true });
  }
}

function chooseYears(control: ControlRecords, store: string, renew: boolean): { old: Ledger; next?: Ledger } {
  const [last, before] = rows<Ledger>(
    control.database,
    'SELECT id, fy_start, fy_end FROM ledgers WHERE store = ? ORDER BY fy_start DESC',
    store,
  );
  if (!last) throw new Refusal(409, 'This company has no books.');
  const next = yearAfter({ start: last.fy_start, end: last.fy_end });
  if (renew) {
    if (before && yearAfter({ start: before.fy_start, end: before.fy_end }).start === last.fy_start) {
      return { old: before, next: last };
    }
    throw new Refusal(409, 'There is no next year yet. Make it first, without --renew.');
  }
  if (Date.parse(next.start) - control.now() > LONGEST_AHEAD_MS) {
    throw new Refusal(
      409,
      `This company has its books up to ${formatDate(last.fy_end)} already. Late entries of the year before reach them by --renew.`,
    );
  }
  return { old: last };
}

async function fetchLatest(
  control: ControlRecords,
  store: string,
  ledger: Ledger,
  file: string,
): Promise<{ file: string; id: string; takenAt: string }> {
  const backup = readBackup(control, store, ledger.id, 'latest');
  const whole = await putTogether(control, store, readBackupPageList(control, store, backup.id), file);
  if (whole !== backup.sha256) throw new Refusal(500, 'The newest backup is damaged. Back up again.');
  return { file, id: backup.id, takenAt: backup.captured_at };
}

/** The books made would otherwise hide what a newer backup has, as the newest of their year. */
function requireNewest(control: ControlRecords, store: string, { id: year }: Ledger, backup: string): void {
  if (readBackup(control, store, year, 'latest').id === backup) return;
  throw new Refusal(409, 'The new year was backed up meanwhile. Run the command again.');
}

/** The device that takes over expects the years that there were when the move began. */
function refuseDuringMove(control: ControlRecords, store: string): void {
  if (row(control.database, "SELECT 1 FROM stores WHERE id = ? AND handoff <> ''", store)) {
    throw new Refusal(409, 'The main device is being moved. Try again once the move has ended.');
  }
}
