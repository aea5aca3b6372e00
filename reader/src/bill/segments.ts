import type { PlacedWord } from '../page/level';
import type { TextLine } from '../page/text-lines';

/** Wider than any blank, in heights of the letters. */
export const APART = 1.1;

/** What stands apart on one line of text, such as an address and, at the right, the bill's number. */
export function segments({ words }: TextLine, apart = APART): PlacedWord[][] {
  const found: PlacedWord[][] = [];
  for (const word of words) {
    const last = found.at(-1);
    const before = last?.at(-1);
    if (last && before && word.left - before.right < apart * word.height) last.push(word);
    else found.push([word]);
  }
  return found;
}
