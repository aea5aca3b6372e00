/*
 * Opens the phone's menu sheet from its button, from keys and from the window event of other
 * screens, and decides what it shows first and where the focus goes afterwards. These three ways
 * meet in one helper that sets the starting point and the open state together. Closing has two
 * outcomes: a plain close gives the focus back to the button, while a choice or a change of
 * address leaves it to the new screen. While the sheet is open, the history's Back is held and
 * closes the sheet instead.
 */
import { useRouter, useRouterState } from '@tanstack/react-router';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { isGoToKey, isTypingTarget } from '~/kit/choose/go-to';
import { Button } from '~/kit/fields/button';
import { Dialog, DialogContent } from '~/kit/fields/dialog';
import { MenuIcon } from '~/kit/fields/icons';
import { shortcutProps } from '~/kit/keyboard/key-hint';
import { closeOpenList } from '~/kit/keyboard/open-list';
import { isScreenCovered } from '~/kit/keyboard/page-elements';
import { altDigitPadIndex, isDayStatusKey } from '~/kit/menu/menu-keys';
import { DAY_STATUS_ENTRY } from '~/runtime/menu/menu-pad';
import { padForPath } from '~/runtime/menu/menu-search';
import { markStartup } from '~/runtime/startup-marks';
import { openAddress } from '../address-link';
import { OPEN_MENU_EVENT, type OpenMenuRequest } from '../menu/open-menu';
import { useWindowKey } from '../window-keys';
import { PhoneMenu, type PhoneMenuSheetProps } from './phone-menu';
import styles from './phone-menu.module.css';
import type { Unfolded } from './phone-pads';

/** The main menu of a phone: its button, and the sheet with all numbered menus and their search. */
export function PhoneMenuSheet({ pads, entries, account }: PhoneMenuSheetProps) {
  const router = useRouter();
  const path = useRouterState({ select: state => state.location.pathname });
  /** "chosen": the screen that was chosen gets the focus. Otherwise it goes back to the button. */
  const [state, setState] = useState<'closed' | 'open' | 'chosen'>('closed');
  const [start, setStart] = useState<Unfolded & { searching: boolean }>(NOTHING);
  const [openedOn, setOpenedOn] = useState(path);
  const button = useRef<HTMLButtonElement>(null);
  const sheet = useRef<HTMLDivElement>(null);
  const search = useRef<HTMLInputElement>(null);
  // Setting state while rendering makes React render again at once, before the sheet is drawn over
  // the new screen. Updating openedOn in the same step ends the loop. A change of path counts as a
  // choice even when no link of the sheet caused it, so the button doesn't take the focus.
  if (path !== openedOn) {
    setOpenedOn(path);
    if (state === 'open') setState('chosen');
  }

  // Empty when the path belongs to no pad; then the sheet opens with all pads folded.
  const current = pads[padForPath(pads, path)]?.key ?? '';
  const show = (wish: Partial<typeof start>) => {
    // Starting from NOTHING keeps an earlier wish out of this one: after a search, show({ pad: '7'
    // }) gives pad 7, no entry and searching false. Without a pad in the wish, the pad of the
    // shown screen is unfolded.
    setStart({ ...NOTHING, pad: current, ...wish });
    setState('open');
  };
  useWindowKey(event => {
    if (state === 'open' || isScreenCovered()) return;
    const pad = pads[altDigitPadIndex(event, pads)];
    // An open list is closed before the sheet or the day status screen takes its place.
    if (pad || isDayStatusKey(event)) closeOpenList();
    if (pad) show({ pad: pad.key });
    else if (isDayStatusKey(event)) openAddress(router, DAY_STATUS_ENTRY.to, 'menu');
    else if (isGoToKey(event, isTypingTarget(event.target), false)) show({ searching: true });
    else return;
    // Reached just for a key that was handled above; others returned and keep their usual effect.
    event.preventDefault();
  });
  // An effect event sees the pads and path of the latest render, so the listener below can be
  // added once and still not work with old ones.
  const showRequested = useEffectEvent(({ padKey, entryKey }: OpenMenuRequest) => {
    // A request for a pad that isn't in this menu is ignored, and the sheet stays as it is.
    if (pads.some(({ key }) => key === padKey)) show({ pad: padKey, entry: entryKey });
  });
  useEffect(() => {
    const listener = ({ detail }: CustomEvent<OpenMenuRequest>) => showRequested(detail);
    window.addEventListener(OPEN_MENU_EVENT, listener);
    markStartup('menu-keys');
    return () => window.removeEventListener(OPEN_MENU_EVENT, listener);
  }, []);

  // The phone's own Back closes the sheet, which covers the screen.
  useEffect(() => {
    // The block lasts as long as the sheet is open; the effect's cleanup lifts it.
    if (state !== 'open') return;
    return router.history.block({
      blockerFn: ({ action }) => {
        // Following a link in the sheet pushes or replaces an address and must pass. Other moves,
        // such as Back, are refused with true, so the screen underneath stays.
        if (action === 'PUSH' || action === 'REPLACE') return false;
        setState('closed');
        return true;
      },
      enableBeforeUnload: false,
    });
  }, [state, router]);

  return (
    <>
      <Button
        ref={button}
        look="quiet"
        size="icon"
        aria-label="Menu"
        aria-haspopup="dialog"
        aria-expanded={state === 'open'}
        className={styles.opener}
        onClick={() => show({})}
        {...shortcutProps('goTo')}
      >
        <MenuIcon />
      </Button>
      <Dialog open={state === 'open'} onOpenChange={open => setState(open ? 'open' : 'closed')}>
        <DialogContent
          ref={sheet}
          atSide
          showCloseButton={false}
          aria-label="Menu"
          initialFocus={start.searching ? search : sheet}
          finalFocus={state === 'chosen' ? false : button}
        >
          <PhoneMenu
            pads={pads}
            entries={entries}
            account={account}
            path={path}
            current={current}
            start={start}
            search={search}
            onChoose={() => setState('chosen')}
          />
        </DialogContent>
      </Dialog>
    </>
  );
}

const NOTHING = { pad: '', entry: '', searching: false };
