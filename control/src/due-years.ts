import { values } from '@zarvo/service/database';
import { formatDate } from '@zarvo/values/format';
import { indianTime } from '@zarvo/values/indian-time';
import { messageOf } from '@zarvo/values/message-of';
import { confirmedTime } from './confirmed-time';
import type { ControlRecords } from './control';
import { makeYear } from './make-year';

const DAY_MS = 86_400_000;
const LONGEST_UNSEEN_MS = 31 * DAY_MS;
const IN_USE_MS = 61 * DAY_MS;

/** A move expects the years that there were when it began. */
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

/** One company after the other; what goes wrong with one holds up none of the others. */
export async function makeDueYears(control: ControlRecords): Promise<string[]> {
  const told: string[] = [];
  for (const store of companiesWithoutYear(control)) {
    try {
      const { company, year } = await makeYear(control, { store });
      told.push(`${company}: books made for ${formatDate(year.start)} to ${formatDate(year.end)}`);
    } catch (error) {
      told.push(`The next year of company ${store} could not be made: ${messageOf(error)}`);
    }
  }
  return told;
}
