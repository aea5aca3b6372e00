import { row, run } from '@zarvo/service/database';
import { type ControlRecords, inOneStep, timeText } from './control';

interface SeenTime {
  latest: string;
  confirmed: string;
}

/**
 * The last time seen on a day that a later one has followed; null before there is one. A computer may be switched on
 * with a wrong date, which somebody puts right minutes later: whatever looked old by that date was new.
 */
export function confirmedTime(control: ControlRecords): number | null {
  const { confirmed } = inOneStep(control, () => seeTime(control));
  return confirmed ? Date.parse(confirmed) : null;
}

function seeTime(control: ControlRecords): SeenTime {
  const { latest = '', confirmed = '' } =
    row<SeenTime>(control.database, 'SELECT latest, confirmed FROM seen_time') ?? {};
  const now = timeText(control);
  const isLaterDay = dayOf(now) > dayOf(latest);
  const before = isLaterDay ? latest : confirmed;
  // A clock that is put back takes back the days that it confirmed while it ran ahead.
  const seen = { latest: now, confirmed: before < now ? before : '' };
  run(
    control.database,
    'INSERT OR REPLACE INTO seen_time (number, latest, confirmed) VALUES (1, ?, ?)',
    seen.latest,
    seen.confirmed,
  );
  return seen;
}

function dayOf(time: string): string {
  return time.slice(0, 10);
}
