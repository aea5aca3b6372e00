import { useState } from 'react';

/**
 * The attribute by which a control tells what looks mistyped in it. An `EntryForm` says so beside the field, and its
 * next save takes the value as it is.
 */
export function doubtProps(doubt: string) {
  return { 'data-doubt': doubt || undefined };
}

/**
 * Gives the doubts that the user hasn't been told yet: whoever saves again means what is typed. `forget` is for a screen
 * that goes on to its next entry.
 */
export function useDoubts(): [newDoubts: (doubts: readonly string[]) => string[], forget: () => void] {
  const [told] = useState(() => new Set<string>());
  const newDoubts = (doubts: readonly string[]) => {
    const fresh = doubts.filter(doubt => !told.has(doubt));
    for (const doubt of fresh) told.add(doubt);
    return fresh;
  };
  return [newDoubts, () => told.clear()];
}
