import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type FocusPlace, focusedPlace, returnFocus } from '~/kit/keyboard/screen-focus';
import { focusMainStart } from '~/kit/keyboard/screen-start';
import type { MenuEntry, MenuPad } from '~/runtime/menu/menu-pad';
import { OPEN_MENU_EVENT, type OpenMenuRequest } from './open-menu';

/** Where an open menu stands: `action` is a place in the entry's own menu while that is open. */
export interface MenuPlace {
  readonly pad: number;
  readonly entry: number;
  readonly action: number | null;
}

export function startOf(pad: number): MenuPlace {
  return { pad, entry: 0, action: null };
}

/** Where an entry's own menu opens: at New Entries, which most come for, wherever its letter stands. */
export function startOfActions(entry: MenuEntry | undefined): number | null {
  if (!entry?.actions) return null;
  return Math.max(
    0,
    entry.actions.findIndex(({ write }) => write),
  );
}

/**
 * The open menu. It closes when the user goes back or forward. Where a save leads to another screen by itself, the menu
 * stays open over that: the next key is meant for it.
 */
export function useMenuPlace(pads: readonly MenuPad[]) {
  const [place, setPlace] = useState<MenuPlace | null>(null);
  const cameFrom = useRef<FocusPlace>([]);
  useEffect(() => {
    const listener = () => setPlace(null);
    window.addEventListener('popstate', listener);
    return () => window.removeEventListener('popstate', listener);
  }, []);

  const show = (next: MenuPlace) => {
    if (!place) cameFrom.current = focusedPlace();
    setPlace(next);
  };
  const close = ({ focusBack }: { focusBack: boolean }) => {
    setPlace(null);
    if (focusBack && !returnFocus(cameFrom.current)) focusMainStart();
  };

  const showRequested = useEffectEvent(({ padKey, entryKey }: OpenMenuRequest) => {
    const pad = pads.findIndex(({ key }) => key === padKey);
    const entries = pads[pad]?.entries ?? [];
    const entry = entries.findIndex(({ key }) => key === entryKey);
    if (pad >= 0) show({ pad, entry: Math.max(0, entry), action: startOfActions(entries[entry]) });
  });
  useEffect(() => {
    const listener = ({ detail }: CustomEvent<OpenMenuRequest>) => showRequested(detail);
    window.addEventListener(OPEN_MENU_EVENT, listener);
    return () => window.removeEventListener(OPEN_MENU_EVENT, listener);
  }, []);

  return { place, show, close };
}
