/*
 * Draws the inside of the phone's menu sheet: a search field on top, and below it either the finds
 * or the pads, the day status link and the signed-in account. The typed query decides which of the
 * two is drawn. Links report back through onChoose, by which the sheet learns that a screen was
 * chosen and closes. Enter in the field follows the first find, reached through a ref to the drawn
 * list.
 */
import { type KeyboardEvent, type RefObject, useMemo, useRef, useState } from 'react';
import { filterPages } from '~/kit/choose/go-to';
import { Button } from '~/kit/fields/button';
import { DialogClose } from '~/kit/fields/dialog';
import { CloseIcon, SearchIcon } from '~/kit/fields/icons';
import { Input } from '~/kit/fields/input';
import { isComposing } from '~/kit/keyboard/key-event';
import { DAY_STATUS_ENTRY, type MenuPad } from '~/runtime/menu/menu-pad';
import type { MenuSearchItem } from '~/runtime/menu/menu-search';
import { AddressLink } from '../address-link';
import styles from './phone-menu.module.css';
import { PhonePads, type Unfolded } from './phone-pads';

export interface PhoneMenuSheetProps {
  pads: readonly MenuPad[];
  entries: readonly MenuSearchItem[];
  /** Who is signed in to the control service. */
  account?: { email: string; signOut: () => void } | undefined;
}

interface PhoneMenuProps extends PhoneMenuSheetProps {
  path: string;
  /** The digit of the pad that the shown screen belongs to. */
  current: string;
  /**
   * What is unfolded at first; the pads take it when they are mounted and then keep their own
   * state. They are unmounted during a search, so emptying the field brings them back as they
   * started and not as they were left.
   */
  start: Unfolded;
  /**
   * Handed in from outside, so that the dialog can give the field its first focus.
   */
  search: RefObject<HTMLInputElement | null>;
  onChoose: () => void;
}

/** What the sheet holds: the search, and the menus while nothing is searched. */
export function PhoneMenu(props: PhoneMenuProps) {
  const { pads, entries, account, path, current, start, search, onChoose } = props;
  const [query, setQuery] = useState('');
  const hits = useRef<HTMLElement>(null);
  // The ref is empty while the menus are shown or nothing was found, so Enter then finds no link
  // and is left alone. An Enter that ends the composing of a character mustn't open a page either.
  const pressInSearch = (event: KeyboardEvent) => {
    const first = hits.current?.querySelector('a');
    if (event.key !== 'Enter' || isComposing(event) || !first) return;
    event.preventDefault();
    // Clicking the link itself takes the same way as a tap, so there is no second path for opening
    // a find.
    first.click();
  };
  return (
    <>
      <div className={styles.band}>
        <SearchIcon />
        <Input
          ref={search}
          type="search"
          aria-label="Find a page or report"
          placeholder="Find a page or report…"
          enterKeyHint="go"
          autoCapitalize="none"
          autoCorrect="off"
          autoComplete="off"
          spellCheck={false}
          value={query}
          onChange={event => setQuery(event.target.value)}
          onKeyDown={pressInSearch}
        />
        <DialogClose
          aria-label="Close the menu"
          className={styles.close}
          render={<Button look="quiet" size="icon" />}
        >
          <CloseIcon />
        </DialogClose>
      </div>
      {query.trim() ? (
        <Hits list={hits} entries={entries} query={query} onChoose={onChoose} />
      ) : (
        <div className={styles.content}>
          <PhonePads pads={pads} path={path} current={current} start={start} onChoose={onChoose} />
          <AddressLink
            to={DAY_STATUS_ENTRY.to}
            via="menu"
            onFollow={onChoose}
            aria-current={path === DAY_STATUS_ENTRY.to ? 'page' : undefined}
            className={styles.pad}
          >
            <b>{DAY_STATUS_ENTRY.key}</b>
            <span>{DAY_STATUS_ENTRY.title}</span>
          </AddressLink>
          {account && (
            <div className={styles.account}>
              <span>{account.email}</span>
              <DialogClose render={<Button />} onClick={account.signOut}>
                Sign out
              </DialogClose>
            </div>
          )}
        </div>
      )}
    </>
  );
}

interface HitsProps extends Pick<PhoneMenuProps, 'entries' | 'onChoose'> {
  /**
   * Points at the drawn list of finds, and is null while there is none.
   */
  list: RefObject<HTMLElement | null>;
  query: string;
}

function Hits({ list, entries, query, onChoose }: HitsProps) {
  // Filters anew when the entries or the query change, and not on other renders. The query arrives
  // as typed, with any blanks around it.
  const hits = useMemo(() => filterPages(entries, query), [entries, query]);
  // No list is drawn here, so the ref stays null and Enter does nothing.
  if (hits.length === 0) {
    return (
      <p role="status" className={styles.none}>
        No pages found. Try a different name.
      </p>
    );
  }
  // The keys join address and title, so finds that share one address stay apart as long as their
  // titles differ.
  return (
    <nav ref={list} aria-label="Pages and reports" className={styles.content}>
      {hits.map(({ title, to }) => (
        <AddressLink key={`${to} ${title}`} to={to} via="goto" onFollow={onChoose} className={styles.row}>
          {title}
        </AddressLink>
      ))}
    </nav>
  );
}
