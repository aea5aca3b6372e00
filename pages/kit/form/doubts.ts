import { useState } from 'react';

/** Carries what looks mistyped in a control: an `EntryForm` tells it beside the field, and its next save takes it. */
export function doubtProps(doubt: string) {
  return { 'data-doubt': doubt || undefined };
}

/** Gives the doubts that the user hasn't been told yet: whoever saves again means what is typed. */
export function useDoubts(): (doubts: readonly string[]) => string[] {
  const [told] = useState(() => new Set<string>());
  return doubts => {
    const fresh = doubts.filter(doubt => !told.has(doubt));
    for (const doubt of fresh) told.add(doubt);
    return fresh;
  };
}
