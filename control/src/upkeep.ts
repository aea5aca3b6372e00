import { forgetOldReads } from './bill-reads';
import type { Control } from './control';
import { thinBackups } from './thinning';
import { forgetExpired } from './tokens';

const DAMAGED_FILES_STAY_MS = 30 * 24 * 3_600_000;

/** Deletes what has had its time, unless the clock has just been set: what looks old by a wrong one may be new. */
export async function deleteOutdated(control: Control): Promise<void> {
  if (control.clockWatch.hasJumped()) return;
  forgetExpired(control);
  forgetOldReads(control);
  await thinBackups(control);
  control.pages.forgetPutAside(control.now() - DAMAGED_FILES_STAY_MS);
}
