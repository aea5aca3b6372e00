// A list that a field has opened takes the keys that lead through it. Every other key acts as if it weren't there.

/** Tells a field to close its list; what was typed into it stays. */
export const CLOSE_LIST_EVENT = 'zarvo:close-list';

/** Closes the open list before a key acts that leads elsewhere. */
export function closeOpenList(): void {
  document.activeElement?.dispatchEvent(new Event(CLOSE_LIST_EVENT));
}
