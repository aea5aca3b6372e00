/** One of the numbered menus: Alt and its key open it, an entry's letter goes to a screen. */
export interface MenuPad {
  /** The digit that opens the pad with Alt. */
  key: string;
  title: string;
  /** Beginnings of the addresses that belong to the pad. */
  sections: readonly string[];
  entries: readonly MenuEntry[];
}

export interface MenuEntry {
  /** The letter or digit that opens the entry. */
  key: string;
  title: string;
  to: string;
  /** What the screen is called and looked for by, where nobody would guess that from the title. */
  heading?: string;
  /** What else is typed on that screen and has no entry of its own. */
  also?: string;
  search?: Readonly<Record<string, string>> | undefined;
  /** The screen changes the books, and is left out where they can only be read. */
  write?: boolean;
  /** A rule stands above the entry. */
  group?: boolean;
  /** The entry's own menu. */
  actions?: readonly MenuEntry[];
}

export const MENU_KEY_ORDER = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ123456789';

export const VIEW_MODIFY_TITLE = 'View / Modify / Delete / Print';

/** This entry belongs to no pad: its key opens the screen. */
export const DAY_STATUS_ENTRY = { key: '0', title: 'Day Status', to: '/status' } as const satisfies MenuEntry;

/** Shorter titles of the pads, for a menu bar without room for the full ones. */
export const PAD_SHORT_TITLES: Readonly<Record<string, string>> = {
  2: 'Setup A/c',
  4: 'Financial',
  5: 'Stock',
  6: 'Analytical',
  7: 'Special',
  9: 'GST',
};

export function inKeyOrder(entries: readonly MenuEntry[]): MenuEntry[] {
  return [...entries].sort((a, b) => MENU_KEY_ORDER.indexOf(a.key) - MENU_KEY_ORDER.indexOf(b.key));
}
