/*
 * Lets the user type a name, a menu code or a copied link and follow one of the hits by mouse or
 * keyboard. The open state belongs to the caller; the dialog only reports changes, and keeps apart
 * being closed and being left by a choice. The typed text is first tried as a link of this app and
 * otherwise filters the menu entries. Keys pressed in the field and in the list are handled
 * separately, and both find the links in the page itself.
 */
import { Link, useRouter } from '@tanstack/react-router';
import { counted } from '@zarvo/values/format';
import { type KeyboardEvent, type RefObject, useId, useMemo, useRef, useState } from 'react';
import { filterPages } from '~/kit/choose/go-to';
import { ContextHelp } from '~/kit/fields/context-help';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '~/kit/fields/dialog';
import { SearchIcon } from '~/kit/fields/icons';
import { Input } from '~/kit/fields/input';
import { hasModifier, isOpenKey } from '~/kit/keyboard/key-event';
import { listIndexByKey } from '~/kit/keyboard/list-moves';
import unseen from '~/kit/theme/unseen.module.css';
import { keyText } from '~/runtime/keyboard/key-text';
import { menuCodeOf } from '~/runtime/menu/menu-code';
import type { MenuSearchItem } from '~/runtime/menu/menu-search';
import { AddressLink } from '../address-link';
import styles from './go-to-dialog.module.css';

/**
 * Both 'closed' and 'chosen' hide the dialog. They differ in the focus: after 'chosen' the dialog
 * doesn't give it back to where it was, as that would take it from the page just opened.
 */
export type GoToState = 'closed' | 'open' | 'chosen';

interface GoToDialogProps {
  entries: readonly MenuSearchItem[];
  state: GoToState;
  onStateChange: (state: GoToState) => void;
}

/** Finds any screen by its name or its menu code. */
export function GoToDialog({ entries, state, onStateChange }: GoToDialogProps) {
  const search = useRef<HTMLInputElement>(null);
  const choose = () => onStateChange('chosen');
  return (
    <Dialog open={state === 'open'} onOpenChange={open => onStateChange(open ? 'open' : 'closed')}>
      <DialogContent className={styles.dialog} initialFocus={search} finalFocus={state !== 'chosen'}>
        <DialogHeader className={styles.header}>
          <DialogTitle>Go to</DialogTitle>
          <ContextHelp label="Keyboard navigation help">
            <GoToHelp onChoose={choose} />
          </ContextHelp>
        </DialogHeader>
        <PageFinder search={search} entries={entries} onChoose={choose} />
      </DialogContent>
    </Dialog>
  );
}

/** The address of a screen within a copied link to it: no browser but this window opens the desktop's pages. */
function copiedAddress(text: string, basepath: string): string {
  // `new URL` throws on text that is no full address, which is the case for nearly everything
  // typed here, so the text is tested first.
  const link = URL.canParse(text) ? new URL(text) : null;
  // Without its last slash the base can be joined and cut evenly: '/' becomes empty, and '/app/'
  // becomes '/app'.
  const base = basepath.replace(/\/$/, '');
  // Text that is no link has no origin and fails here as well. The slash after the base matters:
  // with the base '/app', the path '/apple' must not count as inside it.
  if (link?.origin !== location.origin || !link.pathname.startsWith(`${base}/`)) return '';
  // With the base '/app', the path '/app/settings/text-size' becomes '/settings/text-size'. The
  // query is put back below, but a part after '#' is dropped.
  const path = link.pathname.slice(base.length);
  // An address that starts with two slashes would be read as the name of another host, so it is
  // refused.
  return path.startsWith('//') ? '' : path + link.search;
}

interface PageFinderProps {
  search: RefObject<HTMLInputElement | null>;
  entries: readonly MenuSearchItem[];
  onChoose: () => void;
}

function PageFinder({ search, entries, onChoose }: PageFinderProps) {
  const [query, setQuery] = useState('');
  const list = useRef<HTMLElement>(null);
  const copied = copiedAddress(query, useRouter().basepath);
  // A recognised link replaces the search and becomes the single hit, so Enter opens it like any
  // other page.
  const hits = useMemo(
    () => (copied ? [{ title: 'The copied link', to: copied }] : filterPages(entries, query)),
    [entries, query, copied],
  );
  const countId = useId();

  // Keys held with a modifier are left alone, so shortcuts keep working while the dialog is open.
  const isPlain = (event: KeyboardEvent) => isOpenKey(event) && !hasModifier(event);
  // Read from the page at each key press, so the order is the one on screen. With no hits the list
  // isn't there and the result is empty.
  const links = () => [...(list.current?.querySelectorAll('a') ?? [])];
  // Down moves into the list, and Enter follows the first hit without leaving the field. Other
  // keys return before `preventDefault`, so typing works as usual.
  const pressInSearch = (event: KeyboardEvent) => {
    const [first] = links();
    if (!isPlain(event) || !first) return;
    if (event.key === 'ArrowDown') first.focus();
    else if (event.key === 'Enter') first.click();
    else return;
    event.preventDefault();
  };
  const pressInList = (event: KeyboardEvent) => {
    if (!isPlain(event)) return;
    const all = links();
    const index = all.findIndex(link => link.matches(':focus'));
    const next = listIndexByKey(event.key, index, all.length);
    // Nothing happens when no link has the focus or the key isn't one that moves in a list.
    if (index < 0 || next === null) return;
    event.preventDefault();
    // Up on the first link returns to the search field, so the field and the list work as one
    // column.
    if (event.key === 'ArrowUp' && index === 0) search.current?.focus();
    else all[next]?.focus();
  };
  return (
    <>
      <div className={styles.search}>
        <SearchIcon />
        <Input
          ref={search}
          type="search"
          aria-label="Find a page or report"
          aria-describedby={countId}
          placeholder="Find a page or report…"
          autoComplete="off"
          spellCheck={false}
          value={query}
          onChange={event => setQuery(event.target.value)}
          onKeyDown={pressInSearch}
        />
      </div>
      {hits.length > 0 ? (
        <nav ref={list} aria-label="Pages and reports" className={styles.hits} onKeyDown={pressInList}>
          {hits.map(({ title, to }) => (
            <AddressLink key={`${to} ${title}`} to={to} via="goto" onFollow={onChoose}>
              <span className={styles.code}>{menuCodeOf(title)}</span>
              {title.slice(menuCodeOf(title).length)}
            </AddressLink>
          ))}
        </nav>
      ) : (
        <p className={styles.none}>No pages found. Try a different name.</p>
      )}
      <span id={countId} role="status" className={unseen.unseen}>
        {counted(hits.length, 'page')} found
      </span>
    </>
  );
}

/**
 * The link to the reports reports a choice like the hits do, so following it closes the whole
 * dialog and not just the help.
 */
function GoToHelp({ onChoose }: { onChoose: () => void }) {
  return (
    <>
      <p>
        Open this with {keyText('goTo')} outside an entry field. Type a page, report or menu code such as 1F,
        then use Down and Enter.
      </p>
      <p>
        In the menu bar, {keyText('menu')} opens a menu, the letter opens an entry and Escape goes back.
        Escape reopens the current menu (from a field you are typing in, press it twice).
      </p>
      <p>
        F1 lists every key of the screen you are on. Use Tab and Shift Tab to move between controls. Escape
        closes a picker, help window, or menu and returns to where you started.
      </p>
      <p>
        In tables, focus a cell and use arrow keys or Page Up and Page Down. Tab reaches the actions in that
        row. Enter on a column name changes its sort.
      </p>
      <Link to="/reports" onClick={onChoose}>
        Open reports
      </Link>
    </>
  );
}
