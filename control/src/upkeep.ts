import { forgetExpired } from './accounts/tokens';
import { thinBackups } from './backups/thinning';
import { forgetOldReads } from './bill-reader/bill-reads';
import { confirmedTime } from './confirmed-time';
import type { Control } from './control';

const DAMAGED_FILES_STAY_MS = 30 * 24 * 3_600_000;

/** Deletes what has had its time. Days count only once a later one confirms them, since a clock may be set wrong. */
export async function deleteOutdated(control: Control): Promise<void> {
  const time = confirmedTime(control);
  if (time === null) return;
  const then = { ...control, now: () => time };
  forgetExpired(then);
  forgetOldReads(then);
  await thinBackups(then);
  control.pages.forgetPutAside(time - DAMAGED_FILES_STAY_MS);
}
