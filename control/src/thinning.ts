import { rows, values } from '@zarvo/service/database';
import { type Control, inOneStep, timeText } from './control';
import { type AgingBackup, outlived } from './retention';

/** Long enough for any backup under way to be recorded. */
const LOOSE_PAGES_STAY_MS = 24 * 3_600_000;

/** Drops the backups that have had their time, and then the pages that none of the others holds. */
export async function thinBackups(control: Control): Promise<void> {
  const ledgers = values<string>(control.database, 'SELECT id FROM ledgers');
  for (const ledger of ledgers) {
    inOneStep(control, () => thinLedger(control, ledger));
    await new Promise(resolve => setImmediate(resolve));
  }
  dropLoosePages(control);
}

function thinLedger(control: Control, ledger: string): void {
  const backups = rows<AgingBackup>(
    control.database,
    'SELECT number, kind, pinned, captured_at FROM backups WHERE ledger = ? ORDER BY number DESC',
    ledger,
  );
  const [newest] = backups;
  if (!newest) return;
  // A shop that makes no new backups keeps those it has, whatever day it is.
  const old = outlived(backups, Math.min(control.now(), Date.parse(newest.captured_at)));
  if (old.length === 0) return;
  const drop = control.database.prepare('DELETE FROM backups WHERE number = ?');
  for (const { number } of old) drop.run(number);

  const freed = values<number>(
    control.database,
    `DELETE FROM page_places WHERE ledger = ? AND next IS NOT NULL AND NOT EXISTS (
         SELECT 1 FROM backups b WHERE b.ledger = page_places.ledger AND b.number >= first AND b.number < next)
       RETURNING page`,
    ledger,
  );
  const loosen = control.database.prepare(
    `INSERT OR IGNORE INTO loose_pages (page, since)
     SELECT ?, ? WHERE NOT EXISTS (SELECT 1 FROM page_places WHERE page = ?)`,
  );
  for (const page of freed) loosen.run(page, timeText(control), page);
}

function dropLoosePages(control: Control): void {
  inOneStep(control, () => {
    const pages = values<number>(
      control.database,
      'DELETE FROM loose_pages WHERE since < ? RETURNING page',
      timeText(control, -LOOSE_PAGES_STAY_MS),
    );
    const drop = control.database.prepare('DELETE FROM pages WHERE number = ?');
    for (const page of pages) drop.run(page);
  });
}
