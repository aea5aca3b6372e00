import { setImmediate as othersTurn } from 'node:timers/promises';
import { rows, values } from '@zarvo/service/database';
import { type Control, inOneStep } from '../control';
import { inSteps } from '../steps';
import { type AgingBackup, outlived } from './retention';
import { dropUnneededPages, shrinkOldFile } from './unneeded-pages';

/** Drops the backups that have had their time, and then the pages that none of the others holds. */
export async function thinBackups(control: Control): Promise<void> {
  const ledgers = values<string>(control.database, 'SELECT id FROM ledgers');
  for (const ledger of ledgers) {
    inOneStep(control, () => thinLedger(control, ledger));
    await othersTurn();
  }
  for (const store of values<string>(control.database, 'SELECT id FROM stores')) {
    await inSteps(dropUnneededPages(control, store));
    await shrinkOldFile(control, store);
  }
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
}
