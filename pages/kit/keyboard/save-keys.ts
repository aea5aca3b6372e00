import { type KeyPress, matchesJob } from '~/runtime/keyboard/key-press';

/**
 * All that is shown and saves by other keys than that of "save". Each function tells whether a press is one of these.
 */
const screens = new Set<(press: KeyPress) => boolean>();

export function registerSaveKeys(isOwn: (press: KeyPress) => boolean): () => void {
  screens.add(isOwn);
  return () => screens.delete(isOwn);
}

/** Whether the press saves, be it to print: what stands in the fields is settled first. */
export function isSaveKey(press: KeyPress): boolean {
  return matchesJob(press, 'save') || [...screens].some(isOwn => isOwn(press));
}
