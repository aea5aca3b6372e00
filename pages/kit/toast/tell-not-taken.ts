import type { TypedAhead } from '../keyboard/held-key';
import { toast } from './toast';

const NOT_TAKEN = "What you typed after the save wasn't taken.";

/**
 * Says that what was typed for the next entry is gone, where that was more than Enter and Tab. `ofSave` is what became
 * of the save, if no other place tells it.
 */
export function tellNotTaken(typed: TypedAhead, ofSave = ''): void {
  const detail = typed === 'text' ? NOT_TAKEN : '';
  if (!detail && (!ofSave || typed === 'nothing')) return;
  toast.warning(ofSave || detail, { id: 'not-taken', durationMs: 0, ...(ofSave && detail && { detail }) });
}
