import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { ChangeListeners } from '~/runtime/change-listeners';
import { addWork, removeWork } from '~/runtime/unsaved-work';
import { keysAhead } from '../keyboard/keys-ahead';
import { nextFrameDrawn } from '../keyboard/next-frame';
import { loseNextRecord, tellNotTaken } from '../toast/tell-not-taken';
import { askToLeave } from './question';

export interface EditsOfScreen {
  /** The edits are on their way into the books. */
  readonly saving?: boolean;
  /**
   * The names of those choices in the address that the edits are about: when one of them changes, the edits are gone.
   */
  readonly choices?: readonly string[] | undefined;
  /** Takes the edits off a screen that stays. */
  readonly discard?: () => void;
}

interface Edits {
  readonly dirty: true;
  readonly isOnScreenOnly: true;
  readonly latest: RefObject<EditsOfScreen>;
}

const LONGEST_SAVE_MS = 5_000;

const unsaved = new Set<Edits>();
/** The move to the screen that was chosen last, while it waits for edits that are being saved. */
let waitingMove: object | undefined;
const listeners = new ChangeListeners();
export const onUnsavedEdits = listeners.subscribe;

/**
 * Tells of edits on the page, which live there until they are saved or discarded. As long as there are any, the tab
 * counts as unsaved, and whoever goes to another screen is asked first.
 */
export function useUnsavedEdits(isUnsaved: boolean, edits: EditsOfScreen = {}): void {
  const latest = useRef(edits);
  useLayoutEffect(() => {
    latest.current = edits;
  });
  useLayoutEffect(() => {
    if (!isUnsaved) return;
    const held: Edits = { dirty: true, isOnScreenOnly: true, latest };
    unsaved.add(held);
    addWork(held);
    listeners.tell();
    return () => forget(held);
  }, [isUnsaved]);
}

/**
 * The same for edits that go with their save. The function that is answered gets what the save has answered, once the
 * books have them: nobody is asked about them any more. Where that is a function, it opens what they have become, unless
 * the user has chosen another screen meanwhile. It answers false if it leads nowhere.
 */
export function useEditsUntilSaved(isUnsaved: boolean, edits: EditsOfScreen = {}) {
  const [isSaved, setSaved] = useState(false);
  const isGone = useRef(false);
  useUnsavedEdits(isUnsaved && !isSaved, edits);
  useLayoutEffect(() => {
    isGone.current = false;
    return () => {
      isGone.current = true;
    };
  }, []);
  return async (open: unknown): Promise<void> => {
    const isLeft = isGone.current || waitingMove !== undefined;
    if (!isLeft && typeof open !== 'function') return;
    flushSync(() => setSaved(true));
    if (!isLeft && typeof open === 'function' && (await open()) === false) setSaved(false);
  };
}

/**
 * Keeps edits on the screen while they are being saved, whatever becomes of the books meanwhile: they may have to be
 * saved again.
 */
export function useEditsBeingSaved(isSaving: boolean): void {
  useLayoutEffect(() => {
    if (!isSaving) return;
    const held = { dirty: false, isOnScreenOnly: true } as const;
    addWork(held);
    return () => removeWork(held);
  }, [isSaving]);
}

const isAny = (_: EditsOfScreen): boolean => true;

export function hasUnsavedEdits(isLost = isAny): boolean {
  return [...unsaved].some(({ latest }) => isLost(latest.current));
}

/**
 * Whether the user may go on although his edits are lost by it. Edits that are being saved are waited for, and not
 * asked about. `goesElsewhere`: to another screen, which gets what he types meanwhile.
 */
export async function mayLoseEdits(isLost = isAny, goesElsewhere = false): Promise<boolean> {
  const lost = () => [...unsaved].filter(({ latest }) => isLost(latest.current));
  const waitsUntil = Date.now() + LONGEST_SAVE_MS;
  while (lost().some(({ latest }) => latest.current.saving) && Date.now() < waitsUntil)
    await nextFrameDrawn();
  if (!lost().length) return true;
  // Until the question stands, keys would be written into the screen that the user has left.
  keysAhead.holdWhileKept();
  const leaves = await askToLeave('This screen has unsaved changes. Leave and lose them?');
  if (!leaves || !goesElsewhere) tellNotTaken(keysAhead.drop(), 'screen');
  if (!leaves) return false;
  for (const edits of lost()) {
    forget(edits);
    edits.latest.current.discard?.();
  }
  return true;
}

/**
 * Whether the user may go to another screen. Edits that are being saved take him there with their save, however long
 * that lasts. Where it is refused he stays with them and the reason.
 */
export async function mayLeaveEdits(isLost = isAny): Promise<boolean> {
  const saved = [...unsaved].filter(({ latest: { current } }) => current.saving && isLost(current));
  if (!saved.length) return mayLoseEdits(isLost, true);
  keysAhead.holdWhileSaved();
  const move = {};
  waitingMove = move;
  while (saved.some(edits => unsaved.has(edits) && edits.latest.current.saving)) await nextFrameDrawn();
  // He has chosen yet another screen since.
  if (waitingMove !== move) return false;
  waitingMove = undefined;
  if (!saved.some(edits => unsaved.has(edits))) return mayLoseEdits(isLost, true);
  // He types on for the screen that he has chosen.
  loseNextRecord(keysAhead.drop());
  return false;
}

/**
 * Does what takes the place of edits on the same screen, once they may go. Without any edits it is done at once, before
 * the next key.
 */
export function whenEditsMayGo(act: () => void): void {
  if (!hasUnsavedEdits()) act();
  else void mayLoseEdits().then(mayGo => mayGo && act());
}

function forget(edits: Edits): void {
  unsaved.delete(edits);
  removeWork(edits);
  listeners.tell();
}
