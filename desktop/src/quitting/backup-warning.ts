/*
 * Turns the backup states of years into the warning under the tabs, and into the answer whether a
 * year needs a backup before the end. Years are named after the tabs that have shown them, and one
 * that no tab can name goes by its two identifiers.
 */
import type { TabStripState } from '@zarvo/native-contract/bridge';
import type { Year } from '@zarvo/native-runtime/native-host';
import type { YearBackup } from '../sessions/desktop-sessions';
import type { Workspace } from '../window/workspace';

interface YearName extends Year {
  name: string;
}

/** What the tabs, open or closed, have called the years that they showed. */
export function yearNames({ tabs, closed }: Pick<Workspace, 'tabs' | 'closed'>): YearName[] {
  return [...tabs, ...closed].flatMap(({ ledger, company, year }) =>
    ledger && company
      ? [
          {
            storeId: ledger.storeId,
            ledgerId: ledger.ledgerId,
            name: [company, year].filter(Boolean).join(' '),
          },
        ]
      : [],
  );
}

export function yearName({ storeId, ledgerId }: Year, names: readonly YearName[]): string {
  const known = names.find(year => year.storeId === storeId && year.ledgerId === ledgerId);
  return known?.name ?? `${storeId} ${ledgerId}`;
}

/**
 * A year without a status counts as in need, whereas the warning passes over it.
 */
export function needsBackup({ status }: YearBackup): boolean {
  return !status || status.unavailable || status.dirty || status.backing_up || status.failures > 0;
}

/** Tells of the years whose backups don't run or fail. A year that couldn't be asked tells nothing. */
export function backupWarning(
  years: readonly YearBackup[],
  names: readonly YearName[],
): NonNullable<TabStripState['notice']> | null {
  const stopped = years.filter(({ status }) => status?.unavailable);
  const failing = years.filter(({ status }) => status && status.failures > 0);
  // Stopped backups go before failing ones: where there are both, the failing years are left out.
  // Only the first year's error is given.
  const [first] = stopped.length ? stopped : failing;
  if (!first) return null;
  const list = (stopped.length ? stopped : failing).map(year => yearName(year, names)).join(', ');
  // 'No space.' loses its full stop here, since the sentence adds its own.
  const reason = (first.status?.last_error || 'unknown error').replace(/\.$/, '');
  const text = stopped.length
    ? `Backups are not running for ${list}: ${reason}. Restart Zarvo.`
    : `Backup failed for ${list}: ${reason}. Trying again.`;
  return { tone: 'warning', text };
}
