/*
 * Draws the pads as a row of buttons, followed by the link to the day status, and opens the popup
 * under one of them. The place from useMenuPlace is the one state behind it: null means closed,
 * and clicks, Alt keys and requests from other screens all set it. The window key handler only
 * opens a menu. From then on the popup hears the keys and reports back through show, openPad and
 * close.
 */
import { useRouter, useRouterState } from '@tanstack/react-router';
import { useEffect, useRef } from 'react';
import { shortcutProps } from '~/kit/keyboard/key-hint';
import { closeOpenList } from '~/kit/keyboard/open-list';
import { isScreenCovered } from '~/kit/keyboard/page-elements';
import { altDigitPadIndex, isDayStatusKey } from '~/kit/menu/menu-keys';
import { classNames } from '~/kit/theme/class-names';
import { bindingText } from '~/runtime/keyboard/key-text';
import { DAY_STATUS_ENTRY, type MenuPad, PAD_SHORT_TITLES } from '~/runtime/menu/menu-pad';
import { padForPath } from '~/runtime/menu/menu-search';
import { markStartup } from '~/runtime/startup-marks';
import { AddressLink, openAddress } from '../address-link';
import { useWindowKey } from '../window-keys';
import { useCompactTitles } from './compact-titles';
import type { Menu } from './menu';
import styles from './menu-bar.module.css';
import { startOf, useMenuPlace } from './menu-place';
import { MenuPopup } from './menu-popup';
import { SteadyText } from './steady-text';

/** The numbered menus in one row. Alt and a digit open one, letters go on from there. */
export function MenuBar({ pads, isLoading }: Pick<Menu, 'pads' | 'isLoading'>) {
  const router = useRouter();
  const path = useRouterState({ select: state => state.location.pathname });
  // `place` holds indexes into `pads`, not the digits of their keys, so it is compared with the
  // index of a button.
  const { place, show, close } = useMenuPlace(pads);
  const bar = useRef<HTMLElement>(null);
  // The copy keeps the full titles even while the bar shows short ones. If the bar measured its
  // own text, shortening it would make it fit, and the titles would switch back and forth. With a
  // copy of 900 px, a bar of 880 px turns compact (900 > 881), while one of 899 px does not (900 >
  // 900 is false).
  const copy = useRef<HTMLDivElement>(null);
  const compact = useCompactTitles(bar, copy);
  const current = padForPath(pads, path);
  const shownTitle = ({ key, title }: MenuPad) => (compact && PAD_SHORT_TITLES[key]) || title;

  // Serves the Alt keys here and the pad keys of the popup. The day status has no menu to show:
  // its key closes whatever is open and goes to its address, without giving the focus back to the
  // screen that is being left.
  const openPad = (key: string) => {
    const pad = pads.findIndex(other => other.key === key);
    if (pad >= 0) show(startOf(pad));
    if (key !== DAY_STATUS_ENTRY.key) return;
    close({ focusBack: false });
    openAddress(router, DAY_STATUS_ENTRY.to, 'menu');
  };
  useWindowKey(event => {
    // An open popup deals with the keys itself, in its own handler.
    if (place || isScreenCovered()) return;
    const pad = isDayStatusKey(event) ? DAY_STATUS_ENTRY : pads[altDigitPadIndex(event, pads)];
    // Keys that match no pad end here, before preventDefault, and keep their usual effect.
    if (!pad) return;
    event.preventDefault();
    // Comes before openPad, because show() notes where the focus is at the moment the menu opens.
    closeOpenList();
    openPad(pad.key);
  });
  useEffect(() => markStartup('menu-keys'), []);

  return (
    <nav ref={bar} aria-label="Main menu" className={styles.bar}>
      {pads.map((pad, index) => (
        <button
          key={pad.key}
          type="button"
          // The name for screen readers is the text that is shown: whoever speaks to the computer says what stands
          // there.
          aria-label={`${pad.key} ${shownTitle(pad)}`}
          aria-haspopup="menu"
          aria-expanded={place?.pad === index}
          aria-current={index === current || undefined}
          className={styles.pad}
          {...padShortcutProps(pad)}
          onClick={() => (place?.pad === index ? close({ focusBack: true }) : show(startOf(index)))}
        >
          <b>{pad.key}</b> <SteadyText text={shownTitle(pad)} />
        </button>
      ))}
      <AddressLink
        to={DAY_STATUS_ENTRY.to}
        via="menu"
        aria-current={path === DAY_STATUS_ENTRY.to ? 'page' : undefined}
        className={styles.pad}
        onFollow={() => close({ focusBack: false })}
        {...shortcutProps('dayStatus')}
      >
        <b>{DAY_STATUS_ENTRY.key}</b> <SteadyText text={DAY_STATUS_ENTRY.title} />
      </AddressLink>
      <div ref={copy} aria-hidden="true" inert className={classNames(styles.bar, styles.copy)}>
        {[...pads, DAY_STATUS_ENTRY].map(({ key, title }) => (
          <span key={key} className={styles.pad}>
            <b>{key}</b>
            <SteadyText text={title} />
          </span>
        ))}
      </div>
      {place && (
        <MenuPopup
          pads={pads}
          isLoading={isLoading}
          place={place}
          bar={bar}
          onShow={show}
          onOpenPad={openPad}
          onClose={close}
        />
      )}
    </nav>
  );
}

/** What tooltips and screen readers tell of a pad's key. */
function padShortcutProps({ key, title }: MenuPad) {
  // KeyTooltip finds the button by data-shortcut, and takes the key and label from the other two
  // attributes. The label is the full title, so the tip still tells it when the bar is compact.
  return {
    'aria-keyshortcuts': `Alt+${key}`,
    'data-shortcut': 'menu',
    'data-shortcut-key': padKeyText(key),
    'data-shortcut-label': title,
  };
}

/**
 * The key must be a single digit, as it becomes part of a key code: "3" gives Digit3.
 */
export function padKeyText(padKey: string): string {
  return bindingText({ code: `Digit${padKey}`, alt: true });
}
