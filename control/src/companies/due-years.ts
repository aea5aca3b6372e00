import { values } from '@zarvo/service/database';
import { indianTime } from '@zarvo/values/indian-time';
import { confirmedTime } from '../confirmed-time';
import type { ControlRecords } from '../control';

const DAY_MS = 86_400_000;
const LONGEST_UNSEEN_MS = 31 * DAY_MS;
const IN_USE_MS = 61 * DAY_MS;

/**
 * Companies in use that lack the present year. One whose main device is being moved waits: a move expects the years
 * that there were when it began.
 */
const DUE = `
  SELECT stores.id FROM stores JOIN devices ON devices.id = primary_device
  WHERE handoff = '' AND last_seen_at >= @inUse
    AND (SELECT max(fy_end) FROM ledgers WHERE store = stores.id) < @today
  ORDER BY trade_name, stores.id`;

/**
 * Companies that are in use and whose last year is over in India. A year can't be taken away again: after a long time
 * without a sign of this clock, a later day has to confirm it first.
 */
export function companiesWithoutYear(control: ControlRecords): string[] {
  const now = control.now();
  const confirmed = confirmedTime(control);
  if (confirmed === null || now - confirmed > LONGEST_UNSEEN_MS) return [];
  return values<string>(control.database, DUE, {
    inUse: new Date(now - IN_USE_MS).toISOString(),
    today: indianTime(now).slice(0, 10),
  });
}
