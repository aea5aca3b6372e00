/** The event that opens one of the menus; whichever part of the page shows them listens. */
export const OPEN_MENU_EVENT = 'zarvo-open-menu';

export interface OpenMenuRequest {
  /** The digit of the pad. */
  padKey: string;
  /** The entry to stand on, with its own menu open; empty for the first. */
  entryKey: string;
}

declare global {
  interface WindowEventMap {
    [OPEN_MENU_EVENT]: CustomEvent<OpenMenuRequest>;
  }
}

export function openMenu(padKey: string, entryKey = ''): void {
  window.dispatchEvent(new CustomEvent(OPEN_MENU_EVENT, { detail: { padKey, entryKey } }));
}
