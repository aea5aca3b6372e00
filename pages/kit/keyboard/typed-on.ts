import { useLocation } from '@tanstack/react-router';
import { useLayoutEffect } from 'react';
import { matchesJob } from '~/runtime/keyboard/key-press';
import { keysAhead } from './keys-ahead';

declare module '@tanstack/history' {
  interface HistoryState {
    /** The save that made this record has led to its screen. */
    isJustAdded?: boolean;
  }
}

/** After this pause the hand has rested, and whoever types has seen what stands there. */
const REST_MS = 900;

/**
 * Whether the record on this screen has just been added. Whoever adds many of them from a list looks up seldom, and may
 * type on without the key for the next one: that must neither change this record nor open anything.
 */
export function useJustAdded(): boolean {
  const isJustAdded = useLocation({ select: ({ state }) => state.isJustAdded === true });
  useLayoutEffect(() => (isJustAdded ? ignoreTypedOn(writes) : undefined), [isJustAdded]);
  return isJustAdded;
}

let stopHolding: (() => void) | undefined;

/**
 * Ignores a next record that is begun right after the save of a new one was refused. Whoever has the key for the next
 * one in his fingers hasn't seen the refusal: the next record must not be written into this one.
 */
export function holdNextRecord(): void {
  stopHolding?.();
  const refusedAt = performance.now();
  stopHolding = hearKeys((event, stop) => {
    stop();
    if (!matchesJob(event, 'new') || hasRested(event, refusedAt)) return false;
    ignoreNextRecord();
    return true;
  });
}

/** Ignores a next record that was begun while the save of this one was on its way, and was then refused. */
export function ignoreNextRecord(): void {
  ignoreTypedOn(event => writes(event) || matchesJob(event, 'new') || matchesJob(event, 'save'));
}

/** Takes the keys that are ignored off the page until the hand has rested. */
function ignoreTypedOn(isIgnored: (event: KeyboardEvent) => boolean): () => void {
  let before = performance.now();
  return hearKeys((event, stop) => {
    if (hasRested(event, before)) {
      stop();
      return false;
    }
    before = Math.max(before, event.timeStamp);
    return isIgnored(event);
  });
}

/** Hears each key before the page does; the answer of `hear` tells whether it goes no further. */
function hearKeys(hear: (event: KeyboardEvent, stop: () => void) => boolean): () => void {
  const listening = new AbortController();
  const stop = () => listening.abort();
  const press = (event: KeyboardEvent) => {
    // The key is held, and comes again in its turn.
    if (keysAhead.isHolding && event.isTrusted) return;
    if (!hear(event, stop)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  window.addEventListener('keydown', press, { signal: listening.signal, capture: true });
  return stop;
}

/** Keys that were held come one right after the other, however long they have waited. */
function hasRested({ timeStamp }: KeyboardEvent, before: number): boolean {
  return !keysAhead.isPlaying && timeStamp - before > REST_MS;
}

/** Whether the key writes, or goes through fields. */
function writes({ key, altKey, ctrlKey, metaKey }: KeyboardEvent): boolean {
  if (altKey || ctrlKey || metaKey) return false;
  return [...key].length === 1 || /^(Enter|Tab|Backspace|Delete|Home|End|Arrow\w+)$/.test(key);
}
