/*
 * Home's list of favourites, which are opened by link or by letter and changed in place by keys.
 * `all` is the stored list and is what gets written back; `shown` is the part of it that this user
 * may see, and letters, focus and neighbours are reckoned from that. Removing, undoing, moving and
 * closing the dialog go through one helper that renders at once and then focuses a row by its id,
 * because the keys act on the row that has the focus.
 */
import { useRouter } from '@tanstack/react-router';
import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { isOpenKey } from '~/kit/keyboard/key-event';
import { Kbd, letterShortcutProps } from '~/kit/keyboard/key-hint';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { KeyLegend } from '~/kit/legend/key-legend';
import { toast } from '~/kit/toast/toast';
import { useTouchMode } from '~/runtime/appearance/input-mode';
import { keyText } from '~/runtime/keyboard/key-text';
import type { MenuSearchItem } from '~/runtime/menu/menu-search';
import { isWriteOnlyRoute } from '~/runtime/session/write-only-routes';
import { AddressLink, openAddress } from '../address-link';
import { HomeList, homeRowStyles } from '../home-list';
import { usePageLetters } from '../window-keys';
import type { FavouriteDraft } from './favourite-dialog';
import { saveHomeFavourites, useHomeFavourites } from './favourite-store';
import { FAVOURITE_LETTERS, favouriteScreenTitle, type HomeFavourite, moveFavourite } from './favourites';
import styles from './favourites.module.css';
import { StarIcon } from './star-icon';
import { useFavouriteDialog } from './use-favourite-dialog';

interface FavouriteListProps {
  screens: readonly MenuSearchItem[];
  readOnly: boolean;
  /** What stands under the list, so that it moves nothing when it comes later. */
  children?: ReactNode;
}

/** The user's own shortcuts on Home, each with a letter. */
export function FavouriteList({ screens, readOnly, children }: FavouriteListProps) {
  const router = useRouter();
  const touch = useTouchMode();
  const all = useHomeFavourites();
  const [draft, setDraft] = useState<FavouriteDraft | null>(null);
  const FavouriteDialog = useFavouriteDialog();
  const list = useRef<HTMLUListElement>(null);
  // Someone who only reads doesn't see favourites of screens made for writing, but they stay in
  // `all`. The query is cut off for the check: `/r?a=1` is looked up as `/r`.
  const shown = all.filter(({ to }) => !(readOnly && isWriteOnlyRoute(to.split('?')[0] ?? '')));

  /**
   * Changes the list and focuses the favourite again: a row that moves loses the focus, and the next key is about it.
   */
  const changeAndFocus = (change: () => void, id: string | undefined) => {
    // Renders before the next line runs. Otherwise the rows searched below could still be the old
    // ones, and a row that comes back with Undo wouldn't be found.
    flushSync(change);
    const rows = [...(list.current?.querySelectorAll('a') ?? [])];
    rows.find(link => link.dataset.favourite === id)?.focus();
  };
  // Reads the focus from the page when it is needed instead of keeping it in state. With the focus
  // outside the rows the id is undefined, and so is the answer.
  const focused = () => {
    const id = document.activeElement?.closest<HTMLElement>('[data-favourite]')?.dataset.favourite;
    return shown.find(favourite => favourite.id === id);
  };
  const takeOff = (favourite: HomeFavourite) => {
    const place = shown.indexOf(favourite);
    // Has to be picked before the list changes. The row below takes the focus, or the one above
    // when the last goes: of A, B and C, taking off C focuses B. After the sole row there is
    // nothing to focus.
    const next = shown[place + 1] ?? shown[place - 1];
    changeAndFocus(() => saveHomeFavourites(all.filter(other => other !== favourite)), next?.id);
    // `all` is still the list from before the removal, so the favourite returns to its old place
    // with its old id, by which it is focused.
    const undo = () => changeAndFocus(() => saveHomeFavourites(all), favourite.id);
    toast.info(`${favourite.name} is off Home.`, { action: { label: 'Undo', run: undo } });
  };
  // Makes a key's action out of one that needs a favourite. The row is looked up when the key is
  // pressed, not when the keys are bound, and without a focused row nothing happens.
  const withFocused = (act: (favourite: HomeFavourite) => void) => () => {
    const favourite = focused();
    if (favourite) act(favourite);
  };

  usePageLetters(letter => {
    // The letter's index is the row's place: `C` gives 2, the third row shown. A character outside
    // the alphabet gives -1, where the array holds nothing.
    const favourite = shown[FAVOURITE_LETTERS.indexOf(letter)];
    if (favourite) openAddress(router, favourite.to, 'favourite');
    // Tells the caller whether the letter had a row: with three favourites `D` answers false.
    return favourite !== undefined;
  });
  useScreenKeys({
    new: { run: () => setDraft('any screen'), label: 'Add a screen' },
    change: { run: withFocused(({ id }) => setDraft({ id })), label: 'Rename', when: focusWhen.list },
    delete: { run: withFocused(takeOff), label: 'Off Home', when: focusWhen.list },
  });
  const moveByKey = (event: KeyboardEvent) => {
    // The step is -1, 1 or null and never 0, so `!step` below means just that another key was
    // pressed.
    const step = event.key === 'ArrowUp' ? -1 : event.key === 'ArrowDown' ? 1 : null;
    const favourite = focused();
    // Only Alt with an arrow moves a row. The arrows alone are left to the list.
    if (!step || !favourite || !event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return;
    if (!isOpenKey(event)) return;
    event.preventDefault();
    // At either end of the list `moveFavourite` returns it unchanged, so the row stays where it is
    // and keeps the focus.
    changeAndFocus(() => saveHomeFavourites(moveFavourite(all, favourite.id, step)), favourite.id);
  };

  return (
    <>
      <section className={styles.favourites}>
        <h2>
          <StarIcon filled /> FAVOURITES
        </h2>
        {shown.length > 0 ? (
          <HomeList name="Favourites" list={list} onKeyDown={moveByKey}>
            {shown.map((favourite, place) => {
              const { id, to, name, description } = favourite;
              // Reckoned from the place among the shown rows, just as the letter keys do it. If
              // one of them used `all` instead, a hidden favourite would make the printed letter
              // open another row.
              const letter = FAVOURITE_LETTERS.charAt(place);
              return (
                <li key={id}>
                  <AddressLink
                    to={to}
                    via="favourite"
                    data-favourite={id}
                    data-autofocus={place === 0 ? '' : undefined}
                    className={homeRowStyles.row}
                    {...letterShortcutProps(letter)}
                    data-shortcut-label={name}
                  >
                    <Kbd>{letter}</Kbd>
                    <span className={homeRowStyles.text}>
                      <b>{name}</b>
                      <span className={homeRowStyles.note}>{description}</span>
                    </span>
                    <span className={homeRowStyles.screen}>{favouriteScreenTitle(favourite, screens)}</span>
                  </AddressLink>
                </li>
              );
            })}
          </HomeList>
        ) : (
          <p>
            {touch
              ? 'No favourites. Tap “Add a screen”.'
              : `No favourites. ${keyText('new')} adds a screen, as does Add to Home (${keyText('addToHome')}) on any screen.`}
          </p>
        )}
      </section>
      {children}
      <KeyLegend
        keys={[
          ['jump', 'Open'],
          'open',
          'move',
          ...(shown.length > 1 ? (['moveRow'] as const) : []),
          ['menu', 'Menus'],
        ]}
      />
      {FavouriteDialog && (
        <FavouriteDialog
          draft={draft}
          screens={screens}
          onClose={id => changeAndFocus(() => setDraft(null), id)}
        />
      )}
    </>
  );
}
