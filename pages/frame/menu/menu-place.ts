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
 * The open menu. It closes whenever the screen changes, however that came about; one that was opened while the next
 * screen (`nextPath`) was still loading stays open over that.
 */
export function useMenuPlace(pads: readonly MenuPad[], path: string, nextPath: () => string) {
  const [place, setPlace] = useState<MenuPlace | null>(null);
  const [shownPath, setShownPath] = useState(path);
  const [openedFor, setOpenedFor] = useState(path);
  const cameFrom = useRef<FocusPlace>([]);
  if (path !== shownPath) {
    setShownPath(path);
    if (path !== openedFor) setPlace(null);
  }

  const show = (next: MenuPlace) => {
    if (!place) {
      cameFrom.current = focusedPlace();
      setOpenedFor(nextPath());
    }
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
