import { useLayoutEffect, useReducer, useRef } from 'react';
import { isEditingPaused } from '~/runtime/session/runtime-config';
import { focusedElement } from '../keyboard/focus-context';
import { isMenuKey, isTypedKey, type TypedAhead } from '../keyboard/held-key';
import { keysAhead } from '../keyboard/keys-ahead';
import { isTextField } from '../keyboard/page-elements';
import { ignoreUntilSeen } from '../keyboard/typed-on';
import { useSteady } from '../keyboard/unchanged';
import { toast } from '../toast/toast';
import { useFocusKept } from './focus-after-saving';

/** A main device that is started anew is back sooner. Nobody means what he typed much earlier. */
const LONGEST_WAIT_MS = 15_000;
const TOAST = 'typed-too-early';
const PAUSED = "What you typed while editing was paused wasn't taken.";
const LATE = "What you typed before this screen had its lists wasn't taken.";

/**
 * Sees to fields that are shut while editing is paused: they get the focus back, and what was typed meanwhile, where the
 * main device is soon there again. Where that takes longer, they take no key until their user has read that it is gone:
 * what he types on would be written behind what stands there. So it is with lists that come too late, also on a screen
 * that has no such fields.
 */
export function usePausedFields(areShut = false, isSaving = false): void {
  useFocusKept(areShut, typeOnIn);
  const mayType = areShut && !isSaving;
  /** Counts how often keys were held. */
  const [round, holdAgain] = useReducer((count: number) => count + 1, 0);
  /** Called where somebody leaves the fields before he has read it. */
  const leaveUnseen = useRef<() => void>(undefined);
  const tell = useSteady((sentence: string) => {
    leaveUnseen.current ??= tellGone(sentence, () => {
      leaveUnseen.current = undefined;
      holdAgain();
    });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each round the next one begins.
  useLayoutEffect(() => {
    if (!mayType || !isEditingPaused() || leaveUnseen.current) return undefined;
    return holdTyped(typed => (typed === 'nothing' || typed === 'menu' ? holdAgain() : tell(PAUSED)));
  }, [mayType, round]);
  useLayoutEffect(() => keysAhead.hearLate(() => tell(LATE)), [tell]);
  useLayoutEffect(() => () => leaveUnseen.current?.(), []);
}

/** Puts the caret back to where it was, in the middle of a word or a figure: many fields select all they have at once. */
function typeOnIn(field: HTMLElement): void {
  const { selectionStart = null, selectionEnd = null } = isTextField(field) ? field : {};
  field.focus();
  if (isTextField(field) && selectionStart !== null) field.setSelectionRange(selectionStart, selectionEnd);
}

/** Holds keys until the function that is answered is called. `onLost` hears of those that have waited too long. */
function holdTyped(onLost: (typed: TypedAhead) => void): () => void {
  // Keys wait for the rest of the screen, too.
  if (keysAhead.isHolding && !keysAhead.isPlaying) return keysAhead.holdForScreen();
  const lose = () => onLost(behind.drop());
  let timer = keysAhead.hasKeys ? setTimeout(lose, LONGEST_WAIT_MS) : undefined;
  const noteFirst = (event: KeyboardEvent) => {
    // Nobody knows when editing goes on, so the menu opens at once. Whoever was led elsewhere, such as to the button that
    // signs in again, presses what stands there, and a list can be read meanwhile.
    if (isMenuKey(event) || focusedElement()?.matches(':enabled, a[href], [role$=grid]')) lose();
    else if (isTypedKey(event)) timer ??= setTimeout(lose, LONGEST_WAIT_MS);
  };
  // It has to hear the key before those who hold it.
  window.addEventListener('keydown', noteFirst, { capture: true });
  const behind = keysAhead.holdForSave();
  return () => {
    window.removeEventListener('keydown', noteFirst, { capture: true });
    clearTimeout(timer);
    if (behind.release()) void keysAhead.play();
  };
}

/** Answers how to end it for somebody who leaves the fields. */
function tellGone(sentence: string, onSeen: () => void): () => void {
  const tell = (detail?: string) =>
    toast.warning(sentence, {
      id: TOAST,
      durationMs: 0,
      ...(detail && { detail }),
    });
  tell('Escape goes on.');
  const stop = ignoreUntilSeen(() => {
    stop();
    toast.close(TOAST);
    onSeen();
  });
  return () => {
    stop();
    tell();
  };
}
