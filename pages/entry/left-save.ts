import { capitalised } from '@zarvo/values/format';
import type { TypedAhead } from '~/kit/keyboard/held-key';
import { tellNotTakenWith } from '~/kit/toast/tell-not-taken';
import { toast } from '~/kit/toast/toast';

/** The save of an entry whose user has gone on to another one, or to another screen. */
interface LeftSave {
  /** The toast that tells of this save, whatever becomes of it. */
  toast: string;
  /** What messages call the entry: "bill". */
  noun: string;
  /** Whose entry it is, and what it comes to. */
  about: string;
  /** Nobody knows yet whether the books have taken it. */
  mayBeSaved: boolean;
  /** Why it was refused, or what to do where that isn't known. */
  why: string;
  /** What was typed behind the save and is gone. */
  typed: TypedAhead;
  /** Opens the entry again; absent where nothing has kept it. */
  open?: (() => void) | undefined;
}

/** Tells what became of a save that hasn't ended as it should, until the user closes that. */
export function tellLeftSave({ noun, about, mayBeSaved, why, typed, open, toast: id }: LeftSave): void {
  const end = mayBeSaved ? 'not confirmed' : 'not saved';
  const sentence = [`${capitalised(noun)} ${end}`, about].filter(Boolean).join(' · ');
  const detail = [why, tellNotTakenWith(typed)].filter(Boolean).join(' ');
  const tell = mayBeSaved ? toast.warning : toast.error;
  tell(sentence, { id, detail, durationMs: 0, ...(open && { action: { label: 'Open', run: open } }) });
}
