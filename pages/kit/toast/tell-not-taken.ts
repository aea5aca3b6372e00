import type { TypedAhead } from '../keyboard/held-key';
import type { KeysBehindSave } from '../keyboard/keys-ahead';
import { ignoreNextRecord } from '../keyboard/typed-on';
import { toast } from './toast';

const TOAST = 'not-taken';
const SENTENCES = {
  save: "What you typed after the save wasn't taken.",
  screen: "What you typed for the next screen wasn't taken.",
};

/** Says that what was typed behind a save, or for the next screen, is gone, where that was more than Enter and Tab. */
export function tellNotTaken(typed: TypedAhead, behind: keyof typeof SENTENCES = 'save'): void {
  const sentence = notTaken(typed, behind);
  if (sentence) toast.warning(sentence, { id: TOAST, durationMs: 0 });
}

/** The same behind a refused save whose user is still typing: what he types on goes nowhere until his hand has rested. */
export function loseNextRecord(typed: TypedAhead): void {
  tellNotTaken(typed);
  ignoreNextRecord();
}

/** Forgets what was typed behind a save that was refused. */
export function loseBehind(save: KeysBehindSave): void {
  const typed = save.drop();
  if (typed === 'text' || typed === 'moves') loseNextRecord(typed);
}

/** The same for a message that tells more than this, and stands in its place. */
export function tellNotTakenWith(typed: TypedAhead): string {
  toast.close(TOAST);
  return notTaken(typed);
}

function notTaken(typed: TypedAhead, behind: keyof typeof SENTENCES = 'save'): string {
  return typed === 'text' ? SENTENCES[behind] : '';
}
