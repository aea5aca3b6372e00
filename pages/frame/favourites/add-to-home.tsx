/*
 * A button that opens the favourite dialog for the screen in front of the user. The router's path
 * and search become a favourite address, which decides both whether the star is filled and what
 * the dialog gets as its draft. A null draft means that the dialog is closed, and the dialog
 * itself is rendered only once its code has been loaded.
 */
import { useRouterState } from '@tanstack/react-router';
import { useState } from 'react';
import { Button } from '~/kit/fields/button';
import { shortcutProps } from '~/kit/keyboard/key-hint';
import type { MenuSearchItem } from '~/runtime/menu/menu-search';
import { useFrameKey } from '../window-keys';
import type { FavouriteDraft } from './favourite-dialog';
import { useHomeFavourites } from './favourite-store';
import { favouriteAddress, findFavourite } from './favourites';
import styles from './favourites.module.css';
import { StarIcon } from './star-icon';
import { useFavouriteDialog } from './use-favourite-dialog';

/** Stands in the frame of every screen but Home, and keeps the screen there as a shortcut. */
export function AddToHome({ screens }: { screens: readonly MenuSearchItem[] }) {
  const path = useRouterState({ select: state => state.location.pathname });
  const search = useRouterState({ select: state => state.location.searchStr });
  // Drops what belongs to the moment before comparing: `/r?at=5&sort=-net` becomes `/r?sort=-net`,
  // so the star stays filled while the user moves through a list.
  const to = favouriteAddress(path, search);
  const favourite = findFavourite(useHomeFavourites(), to);
  const [draft, setDraft] = useState<FavouriteDraft | null>(null);
  const FavouriteDialog = useFavouriteDialog();
  const onHome = path === '/';
  const open = () => {
    // The frame key is bound on Home too, so this check is what keeps Home from becoming a
    // favourite of itself.
    if (onHome) return;
    // A title such as `Ledger | Books` gives `Ledger`; an empty one gives the fixed words.
    setDraft({ to, screen: document.title.split(' | ')[0] || 'This screen' });
  };
  useFrameKey('addToHome', open);

  return (
    <>
      <Button
        look="quiet"
        size="small"
        // On Home the button's room stays free: the menu beside it would otherwise change from screen to screen.
        className={onHome ? styles.away : undefined}
        data-shortcut-label={favourite ? `On Home as ${favourite.name}` : 'Add this screen to Home'}
        onClick={open}
        {...shortcutProps('addToHome')}
      >
        <StarIcon filled={favourite !== undefined} />
        <span className={styles.text}>{favourite ? 'On Home' : 'Add to Home'}</span>
      </Button>
      {FavouriteDialog && <FavouriteDialog draft={draft} screens={screens} onClose={() => setDraft(null)} />}
    </>
  );
}
