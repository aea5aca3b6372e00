import { type RefObject, useLayoutEffect, useRef } from 'react';
import { ChangeListeners } from '~/runtime/change-listeners';
import { addWork, removeWork } from '~/runtime/unsaved-work';
import { keysAhead } from '../keyboard/keys-ahead';
import { nextFrameDrawn } from '../keyboard/next-frame';
import { askToLeave } from './question';

export interface EditsOfScreen {
  /** They are on their way into the books. */
  readonly saving?: boolean;
  /** The choices of the address that they are about, by name: with another one they are gone. */
  readonly choices?: readonly string[] | undefined;
  /** Takes them off a screen that stays. */
  readonly discard?: () => void;
}

interface Edits {
  readonly dirty: true;
  readonly latest: RefObject<EditsOfScreen>;
}

const LONGEST_SAVE_MS = 5_000;

const unsaved = new Set<Edits>();
const listeners = new ChangeListeners();
export const onUnsavedEdits = listeners.subscribe;

/**
 * Edits live on the page until they are saved or discarded. As long as there are any, the tab counts as unsaved, and
 * whoever goes to another screen is asked first.
 */
export function useUnsavedEdits(isUnsaved: boolean, edits: EditsOfScreen = {}): void {
  const latest = useRef(edits);
  useLayoutEffect(() => {
    latest.current = edits;
  });
  useLayoutEffect(() => {
    if (!isUnsaved) return;
    const held: Edits = { dirty: true, latest };
    unsaved.add(held);
    addWork(held);
    listeners.tell();
    return () => forget(held);
  }, [isUnsaved]);
}

const isAny = (_: EditsOfScreen): boolean => true;

export function hasUnsavedEdits(isLost = isAny): boolean {
  return [...unsaved].some(({ latest }) => isLost(latest.current));
}

/** Whether to go on although edits go with it. What is being saved is waited for, and not asked about. */
export async function mayLoseEdits(isLost = isAny): Promise<boolean> {
  const lost = () => [...unsaved].filter(({ latest }) => isLost(latest.current));
  const waitsUntil = Date.now() + LONGEST_SAVE_MS;
  while (lost().some(({ latest }) => latest.current.saving) && Date.now() < waitsUntil)
    await nextFrameDrawn();
  if (!lost().length) return true;
  // Until the question stands, the keys would write into the screen that the user has left.
  keysAhead.hold();
  const leaves = await askToLeave('This screen has unsaved changes. Leave and lose them?');
  keysAhead.drop();
  if (!leaves) return false;
  for (const edits of lost()) {
    forget(edits);
    edits.latest.current.discard?.();
  }
  return true;
}

/** For what takes the place of edits on the same screen. Without any it comes at once, before the next key. */
export function whenEditsMayGo(act: () => void): void {
  if (!hasUnsavedEdits()) act();
  else void mayLoseEdits().then(mayGo => mayGo && act());
}

/** The user has been asked already, or has cancelled them: leaving asks no more. */
export function forgetEdits(): void {
  for (const edits of [...unsaved]) forget(edits);
}

function forget(edits: Edits): void {
  unsaved.delete(edits);
  removeWork(edits);
  listeners.tell();
}
