import { useLocation } from '@tanstack/react-router';
import { useLayoutEffect } from 'react';
import { matchesJob } from '~/runtime/keyboard/key-press';
import { type JobId, jobIds, jobTable } from '~/runtime/keyboard/shortcut-table';
import { isMenuKey } from './held-key';
import { keysAhead } from './keys-ahead';
import { isScreenCovered } from './page-elements';

declare module '@tanstack/history' {
  interface HistoryState {
    /** The save that made this record has led to its screen. */
    isJustAdded?: boolean;
  }
}

/** After this pause the hand has rested, and whoever types has seen what stands there. */
export const REST_MS = 900;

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

/** The keys by which somebody goes on with an entry that he has looked at. Enter is none: it ends each line typed blind. */
const GOES_ON: readonly JobId[] = ['back', 'save', 'print'];
/** They lead to the fields of this same screen. */
const STAYS: ReadonlySet<JobId> = new Set(['back', 'focusFilters', 'focusList']);

/**
 * Keeps all keys from an entry that stands there still, though its user was typing the next one already. That ends once
 * he has looked: after a rest of his hand he presses a key that goes on with the entry, or he clicks.
 */
export function ignoreUntilSeen(onSeen: () => void): () => void {
  let before = performance.now();
  const clicking = new AbortController();
  const stop = hearKeys((event, stop) => {
    if (/^(Alt|AltGraph|Control|Meta|Shift)$/.test(event.key)) return false;
    const isSeen = hasRested(event, before) && GOES_ON.some(job => matchesJob(event, job));
    before = Math.max(before, event.timeStamp);
    if (isScreenCovered() || leadsAway(event)) return false;
    if (!isSeen) return true;
    stop();
    onSeen();
    return event.key === 'Escape';
  });
  window.addEventListener('pointerdown', onSeen, { signal: clicking.signal, capture: true });
  return () => {
    stop();
    clicking.abort();
  };
}

/**
 * Answers whether what stands on the screen by now has been read. Whoever types on, and be it slowly, hasn't looked, nor
 * has he while his keys wait for the next screen.
 */
export function watchReading(restMs = REST_MS): () => boolean {
  let before = performance.now();
  /** A busy computer hears a key long after it was pressed, and nobody has read anything in between. */
  let heardAt = before;
  let isRead = false;
  const listening = new AbortController();
  // Held keys count, too: whoever types them isn't reading.
  const press = (event: KeyboardEvent) => {
    isRead = hasRested(event, before, restMs);
    before = Math.max(before, event.timeStamp);
    heardAt = performance.now();
    if (isRead) listening.abort();
  };
  window.addEventListener('keydown', press, { signal: listening.signal, capture: true });
  return () => isRead || (!keysAhead.hasKeys && performance.now() - heardAt > restMs);
}

/** Whether the key opens something over the screen, or another one. */
function leadsAway(event: KeyboardEvent): boolean {
  const leads = (job: JobId) => /^(everywhere|tabs)$/.test(jobTable[job].group) && !STAYS.has(job);
  return isMenuKey(event) || jobIds.some(job => leads(job) && matchesJob(event, job));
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
    return !isScreenCovered() && isIgnored(event);
  });
}

/** Hears each key before the page does; the answer of `hear` tells whether it goes no further. */
function hearKeys(hear: (event: KeyboardEvent, stop: () => void) => boolean): () => void {
  const listening = new AbortController();
  const stop = () => listening.abort();
  const press = (event: KeyboardEvent) => {
    if (keysAhead.comesAgain(event) || !hear(event, stop)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  window.addEventListener('keydown', press, { signal: listening.signal, capture: true });
  return stop;
}

/** Keys that were held come one right after the other, however long they have waited. */
function hasRested({ timeStamp }: KeyboardEvent, before: number, restMs = REST_MS): boolean {
  return !keysAhead.isPlaying && timeStamp - before > restMs;
}

/** Whether the key writes, or goes through fields. */
function writes({ key, altKey, ctrlKey, metaKey }: KeyboardEvent): boolean {
  if (altKey || ctrlKey || metaKey) return false;
  return [...key].length === 1 || /^(Enter|Tab|Backspace|Delete|Home|End|Arrow\w+)$/.test(key);
}
