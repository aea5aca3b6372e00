import { useLayoutEffect, useRef } from 'react';
import { isEditingPaused } from '~/runtime/session/runtime-config';
import { isTypedKey } from '../keyboard/held-key';
import { keysAhead } from '../keyboard/keys-ahead';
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
  const unseen = useRef<() => void>(undefined);
  const mayType = areShut && !isSaving;
  useLayoutEffect(() => {
    return mayType && isEditingPaused() ? holdTyped(unseen) : undefined;
  }, [mayType]);
  useLayoutEffect(() => () => unseen.current?.(), []);
}

/** The caret stands there still where it was, in the middle of a word or a figure. */
function typeOnIn(field: HTMLElement): void {
  field.focus();
}

function holdTyped(unseen: { current: (() => void) | undefined }): () => void {
  if (unseen.current) return () => undefined;
  // Keys wait for the lists of the entry, too.
  if (keysAhead.isHolding && !keysAhead.isPlaying) return keysAhead.holdForScreen();
  const listening = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const noteFirst = (event: KeyboardEvent) => {
    if (isTypedKey(event)) timer ??= setTimeout(giveUp, LONGEST_WAIT_MS);
  };
  // It has to hear the key before those who hold it.
  window.addEventListener('keydown', noteFirst, { capture: true, signal: listening.signal });
  const behind = keysAhead.holdForSave();
  const giveUp = () => {
    listening.abort();
    if (behind.drop() !== 'nothing') unseen.current = tellGone(unseen);
  };
  return () => {
    clearTimeout(timer);
    if (!listening.signal.aborted && behind.release()) void keysAhead.play();
    listening.abort();
  };
}

/** Answers how to end it for somebody who has left the fields. */
function tellGone(unseen: { current: (() => void) | undefined }): () => void {
  const tell = (detail?: string) =>
    toast.warning("What you typed while editing was paused wasn't taken.", {
      id: TOAST,
      durationMs: 0,
      ...(detail && { detail }),
    });
  tell('Escape goes on.');
  const stop = ignoreUntilSeen(() => {
    unseen.current = undefined;
    toast.close(TOAST);
  });
  return () => {
    unseen.current = undefined;
    stop();
    tell();
  };
}
