/*
 * Draws the menu of the open pad and the submenu of its active entry, and turns keys, pointer
 * moves and clicks into a new place. It keeps no place itself: each change goes up through onShow
 * and comes back as a prop, after which the layout effect positions the menus and moves the focus.
 * Keys bubble from the focused menu to pressKey, which first offers them to useEarlyKeys and then
 * asks menuPadKeyAction what they mean.
 */
import {
  type FocusEvent,
  type KeyboardEvent,
  type RefObject,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useRef,
} from 'react';
import { createPortal } from 'react-dom';
import { mainContent } from '~/kit/keyboard/page-elements';
import { menuPadKeyAction } from '~/kit/menu/menu-keys';
import { classNames } from '~/kit/theme/class-names';
import type { MenuEntry, MenuPad } from '~/runtime/menu/menu-pad';
import { menuTarget } from '~/runtime/menu/menu-search';
import { AddressLink } from '../address-link';
import { useEarlyKeys } from './early-keys';
import { type MenuPlace, startOf, startOfActions } from './menu-place';
import styles from './menu-popup.module.css';
import { placeMenu, placeSubmenu } from './popup-placement';
import { SteadyText } from './steady-text';

interface MenuPopupProps {
  pads: readonly MenuPad[];
  /** Some entries are still to come. */
  isLoading: boolean;
  place: MenuPlace;
  /** The element with the pads' buttons, in their order. */
  bar: RefObject<HTMLElement | null>;
  onShow: (place: MenuPlace) => void;
  onOpenPad: (key: string) => void;
  onClose: (how: { focusBack: boolean }) => void;
}

/** The open menu, with that of its entry beside it. The innermost of them has the focus and hears the keys. */
export function MenuPopup(props: MenuPopupProps) {
  const { pads, isLoading, place, bar, onShow, onOpenPad, onClose } = props;
  const id = useId();
  const popup = useRef<HTMLDivElement>(null);
  // Should `pads` have nothing at this index, the defaults give an empty menu instead of an error.
  const { entries = [], key: padKey = '', title = '' } = pads[place.pad] ?? {};
  const entry = entries[place.entry];
  // Compared with null because 0 is a valid place, the first action.
  const actions = (place.action !== null && entry?.actions) || null;
  const rows = actions ?? entries;
  // `rows` and `active` describe the innermost open menu. For { entry: 3, action: 1 } they are the
  // actions of entry 3 and row 1; with a null action they are the entries and row 3.
  const active = place.action ?? place.entry;
  // The letter keeps row 2 of the menu apart from row 2 of the submenu. aria-activedescendant and
  // open() both find rows by this id.
  const rowId = (row: number, submenu: boolean) => `${id}-${submenu ? 's' : 'e'}-${row}`;

  // Runs before the browser paints, so the menus are not seen in a wrong position. The order
  // matters: the menu is placed and scrolled first, since the submenu is placed by where the
  // active row then stands on the screen.
  useLayoutEffect(() => {
    const [menu, submenu] = popup.current?.querySelectorAll<HTMLElement>('[role=menu]') ?? [];
    // Works by position: the pads' buttons come first in the bar and in the order of `pads`, and
    // the popup is rendered into the body, outside the bar.
    const button = bar.current?.querySelectorAll('button')[place.pad];
    if (!menu || !button) return;
    placeMenu(menu, button);
    menu.querySelector('[data-active]')?.scrollIntoView({ block: 'nearest' });
    const parent = menu.querySelector('[data-active]');
    if (submenu && parent) placeSubmenu(submenu, parent);
    (submenu ?? menu).focus({ preventScroll: true });
  }, [bar, place]);

  // The bar counts as inside. Otherwise pressing the button of the open pad would close the menu
  // here, and the click that follows would find it closed and open it again.
  const closeOutside = useEffectEvent((event: PointerEvent) => {
    const { target } = event;
    const inside =
      target instanceof Node && (popup.current?.contains(target) || bar.current?.contains(target));
    if (!inside) onClose({ focusBack: false });
  });
  useEffect(() => {
    const listener = (event: PointerEvent) => closeOutside(event);
    // Listens in the capture phase, so that an element which stops the event on its way up can't
    // keep the menu open.
    document.addEventListener('pointerdown', listener, { capture: true });
    return () => document.removeEventListener('pointerdown', listener, { capture: true });
  }, []);

  // Moves within the innermost menu. Among the entries it also clears `action`, so no submenu
  // opens by moving alone.
  const standOn = (row: number) =>
    onShow(actions ? { ...place, action: row } : { ...place, entry: row, action: null });
  // For an entry without actions startOfActions gives null, and only the active row changes.
  const showActions = (row: number) => onShow({ ...place, entry: row, action: startOfActions(entries[row]) });
  // An entry with actions opens its submenu. Any other row is clicked through its element, so that
  // a key and the pointer take the same path through AddressLink.
  const open = (row: number) => {
    if (!actions && entries[row]?.actions) showActions(row);
    else document.getElementById(rowId(row, actions !== null))?.click();
  };
  const keepFocus = ({ target, relatedTarget }: FocusEvent<HTMLElement>) => {
    if (!mainContent()?.contains(relatedTarget)) return;
    // A save that ends while the menu is open gives the focus to the screen, but the next key is meant for the menu. One
    // that has closed, and has itself given the focus back, is gone by then.
    queueMicrotask(() => target.focus({ preventScroll: true }));
  };
  const keepEarly = useEarlyKeys(isLoading);
  const pressKey = (event: KeyboardEvent) => {
    const keys = rows.map(({ key }) => key);
    // Skipped in a submenu: while entries load, a letter that is not among the actions would be
    // held back as if its entry were still to come.
    if (!actions && keepEarly(event.nativeEvent, keys)) return;
    const state = { submenu: actions !== null, hasSubmenu: entry?.actions !== undefined };
    const action = menuPadKeyAction(event, keys, active, state);
    if (!action) return;
    event.preventDefault();
    event.stopPropagation();
    switch (action.kind) {
      case 'move':
        return standOn(action.index);
      case 'open':
        return open(action.index);
      case 'pad':
        return onOpenPad(action.key);
      case 'step-pad':
        // Adding the length keeps the result from being negative, as % keeps the sign in
        // JavaScript. With 6 pads, a step of -1 from pad 0 gives (0 - 1 + 6) % 6 = 5, and a step
        // of 1 from pad 5 gives 0.
        return onShow(startOf((place.pad + action.step + pads.length) % pads.length));
      case 'back':
        return onShow({ ...place, action: null });
      case 'close':
        return onClose({ focusBack: true });
    }
  };

  // Used for both menus. `on` is the active row of the list being drawn, so the entry stays marked
  // in the first menu while its submenu has the focus.
  const menu = (list: readonly MenuEntry[], submenu: boolean, on: number, name: string, heading: string) => (
    <div
      role="menu"
      tabIndex={-1}
      aria-label={name}
      aria-activedescendant={rowId(on, submenu)}
      className={classNames(styles.menu, submenu && styles.submenu)}
    >
      <div role="presentation" className={styles.heading}>
        {heading}
      </div>
      {list.map((row, index) => (
        <MenuRow
          key={row.key}
          id={rowId(index, submenu)}
          entry={row}
          active={index === on}
          open={index === on && !submenu && actions !== null}
          ruled={Boolean(row.group) && index > 0}
          onPoint={() => (submenu ? onShow({ ...place, action: index }) : showActions(index))}
          onOpen={() => showActions(index)}
          onChoose={() => onClose({ focusBack: false })}
        />
      ))}
    </div>
  );
  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: the menus inside have the focus
    <div ref={popup} className={styles.popup} onKeyDown={pressKey} onBlur={keepFocus}>
      {menu(entries, false, place.entry, title, `${padKey}. ${title}`)}
      {entry && actions && menu(actions, true, active, entry.title, `${entry.key} ${entry.title}`)}
    </div>,
    document.body,
  );
}

interface MenuRowProps {
  id: string;
  entry: MenuEntry;
  active: boolean;
  /** The entry's own menu is open. */
  open: boolean;
  ruled: boolean;
  onPoint: () => void;
  onOpen: () => void;
  onChoose: () => void;
}

/**
 * One row, as a link. Pointer moves count only on a row that is not active yet, so moving about
 * within the active row leaves the place as it is.
 */
function MenuRow({ id, entry, active, open, ruled, onPoint, onOpen, onChoose }: MenuRowProps) {
  const { key, title, actions } = entry;
  return (
    <AddressLink
      id={id}
      to={menuTarget(entry)}
      via="menu"
      role="menuitem"
      tabIndex={-1}
      aria-haspopup={actions && 'menu'}
      aria-expanded={actions && open}
      data-active={active ? '' : undefined}
      className={classNames(styles.row, active && styles.active, open && styles.open, ruled && styles.ruled)}
      onPointerMove={({ movementX, movementY }) => {
        // A menu that opens under a resting pointer stays where the keys have put it.
        if ((movementX || movementY) && !active) onPoint();
      }}
      onClick={event => {
        // A plain click on an entry with actions opens the submenu. With Ctrl, Meta or Shift, or
        // without actions, the click is left to the link.
        if (!actions || event.ctrlKey || event.metaKey || event.shiftKey) return;
        event.preventDefault();
        onOpen();
      }}
      onFollow={onChoose}
    >
      <b>{key}</b>
      <SteadyText text={title} />
      {actions && <span aria-hidden="true">▸</span>}
    </AddressLink>
  );
}
