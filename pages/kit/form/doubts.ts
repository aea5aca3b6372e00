import { useState } from 'react';
import { stableStringify } from '~/runtime/drafts/stable-json';
import { watchReading } from '../keyboard/typed-on';

/**
 * The attribute by which a control tells what looks mistyped in it. An `EntryForm` says so beside the field, and its
 * next save takes the value as it is.
 */
export function doubtProps(doubt: string) {
  return { 'data-doubt': doubt || undefined };
}

/** How long the books of another computer are waited for before a save goes on without what they doubt. */
export const DOUBT_ANSWER_MS = 5_000;

/**
 * What the books doubt, else `none`. A doubt is worth a question, but no save waits for it: books that can't be reached
 * now may well take it.
 */
export async function askedDoubts<Doubts>(
  ask: (() => Promise<Doubts>) | undefined,
  none: Doubts,
): Promise<Doubts> {
  try {
    return (await ask?.()) ?? none;
  } catch (error) {
    console.error(error);
    return none;
  }
}

/** Nobody has read a doubt sooner: some press the save key twice, and worn keys do so by themselves. */
const READ_AFTER_MS = 400;

/**
 * `newDoubts` gives the doubts that the user hasn't answered yet. His answer is the next save with nothing changed in
 * between: whoever changes something has dealt with that alone, and is asked again about what still stands. `typed` is
 * what he typed, without what the books fill in by themselves. A save that begins while `isUnread` is no answer, and
 * goes no further. `forget` is for a screen that goes on to its next entry.
 */
export function useDoubts() {
  const [told] = useState(() => ({
    doubts: new Set<string>(),
    typed: undefined as unknown,
    isRead: (): boolean => false,
    answered: new Set<string>(),
  }));
  const isAsked = (typed: unknown) => told.doubts.size > 0 && isSame(told.typed, typed);
  const isUnread = (typed: unknown) => isAsked(typed) && !told.isRead();
  const newDoubts = (doubts: readonly string[], typed: unknown) => {
    if (isAsked(typed)) {
      for (const doubt of told.doubts) told.answered.add(doubt);
    }
    const open = doubts.filter(doubt => !told.answered.has(doubt));
    told.doubts = new Set(open);
    told.typed = typed;
    if (open.length) told.isRead = watchReading(READ_AFTER_MS);
    return open;
  };
  const forget = () => {
    told.doubts.clear();
    told.answered.clear();
  };
  return { newDoubts, isUnread, forget };
}

function isSame(a: unknown, b: unknown): boolean {
  return a === b || stableStringify(a) === stableStringify(b);
}
