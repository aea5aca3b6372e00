import { forgetOldReads } from './bill-reads';
import { confirmedTime } from './confirmed-time';
import type { Control } from './control';
import { thinBackups } from './thinning';
import { forgetExpired } from './tokens';

const DAMAGED_FILES_STAY_MS = 30 * 24 * 3_600_000;

/** Deletes what has had its time, by days that nobody can have set by mistake. */
export async function deleteOutdated(control: Control): Promise<void> {
  const time = confirmedTime(control);
  if (time === null) return;
  const then = { ...control, now: () => time };
  forgetExpired(then);
  forgetOldReads(then);
  await thinBackups(then);
  control.pages.forgetPutAside(time - DAMAGED_FILES_STAY_MS);
}
