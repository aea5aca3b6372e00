import { type KeyPress, matchesJob } from '~/runtime/keyboard/key-press';

/** What is shown and saves by other keys than that of "save": each tells whether a press is one of them. */
const screens = new Set<(press: KeyPress) => boolean>();

export function registerSaveKeys(isOwn: (press: KeyPress) => boolean): () => void {
  screens.add(isOwn);
  return () => screens.delete(isOwn);
}

/** Whether the press saves, be it to print: what stands in the fields is settled first. */
export function isSaveKey(press: KeyPress): boolean {
  return matchesJob(press, 'save') || [...screens].some(isOwn => isOwn(press));
}
