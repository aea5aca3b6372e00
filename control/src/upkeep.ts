import { forgetOldReads } from './bill-reads';
import type { Control } from './control';
import { thinBackups } from './thinning';
import { forgetExpired } from './tokens';

/** Deletes what has had its time, unless the clock has just been set: what looks old by a wrong one may be new. */
export async function deleteOutdated(control: Control): Promise<void> {
  if (control.clockWatch.hasJumped()) return;
  forgetExpired(control);
  forgetOldReads(control);
  await thinBackups(control);
}
