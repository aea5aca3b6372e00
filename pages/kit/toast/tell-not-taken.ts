import type { TypedAhead } from '../keyboard/held-key';
import { toast } from './toast';

const TOAST = 'not-taken';

/** Says that what was typed for the next entry is gone, where that was more than Enter and Tab. */
export function tellNotTaken(typed: TypedAhead): void {
  const sentence = notTaken(typed);
  if (sentence) toast.warning(sentence, { id: TOAST, durationMs: 0 });
}

/** The same for a message that tells more than this, and stands in its place. */
export function tellNotTakenWith(typed: TypedAhead): string {
  toast.close(TOAST);
  return notTaken(typed);
}

function notTaken(typed: TypedAhead): string {
  return typed === 'text' ? "What you typed after the save wasn't taken." : '';
}
