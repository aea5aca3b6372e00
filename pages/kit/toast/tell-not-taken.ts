import { toast } from './toast';

const NOT_TAKEN = "What you typed after the save wasn't taken.";

/**
 * Says that what was typed for the next entry is gone. `ofSave` is what became of the save, where no other place tells
 * it.
 */
export function tellNotTaken(ofSave = ''): void {
  const told = { id: 'not-taken', durationMs: 0 };
  if (ofSave) toast.warning(ofSave, { ...told, detail: NOT_TAKEN });
  else toast.warning(NOT_TAKEN, told);
}
