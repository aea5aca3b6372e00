import { useLayoutEffect, useReducer, useRef } from 'react';
import { isEditingPaused } from '~/runtime/session/runtime-config';
import { isTypedKey, type TypedAhead } from '../keyboard/held-key';
import { keysAhead } from '../keyboard/keys-ahead';
import { isTextField } from '../keyboard/page-elements';
import { ignoreUntilSeen } from '../keyboard/typed-on';
import { toast } from '../toast/toast';
import { useFocusKept } from './focus-after-saving';

/** A main device that is started anew is back sooner. Nobody means what he typed much earlier. */
const LONGEST_WAIT_MS = 15_000;
const TOAST = 'typed-while-paused';

/**
 * Sees to fields that are shut while editing is paused: they get the focus back, and what was typed meanwhile, where the
 * main device is soon there again. Where that takes longer, they take no key until their user has read that it is gone:
 * what he types on would be written behind what stands there.
 */
export function usePausedFields(areShut: boolean, isSaving: boolean): void {
  useFocusKept(areShut, typeOnIn);
  const mayType = areShut && !isSaving;
  /** Counts how often keys were held. */
  const [round, holdAgain] = useReducer((count: number) => count + 1, 0);
  /** Called where somebody leaves the fields before he has read it. */
  const leaveUnseen = useRef<() => void>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each round the next one begins.
  useLayoutEffect(() => {
    if (!mayType || !isEditingPaused() || leaveUnseen.current) return undefined;
    return holdTyped(typed => {
      if (typed === 'nothing' || typed === 'menu') return holdAgain();
      leaveUnseen.current = tellGone(() => {
        leaveUnseen.current = undefined;
        holdAgain();
      });
    });
  }, [mayType, round]);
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
  // Keys wait for the lists of the entry, too.
  if (keysAhead.isHolding && !keysAhead.isPlaying) return keysAhead.holdForScreen();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const noteFirst = (event: KeyboardEvent) => {
    if (isTypedKey(event)) timer ??= setTimeout(() => onLost(behind.drop()), LONGEST_WAIT_MS);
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
function tellGone(onSeen: () => void): () => void {
  const tell = (detail?: string) =>
    toast.warning("What you typed while editing was paused wasn't taken.", {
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
