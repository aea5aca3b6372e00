import { useRouter } from '@tanstack/react-router';
import { isArriving } from '~/runtime/navigation/after-navigation';
import type { RawSearch } from '~/runtime/search/search-readers';
import { dayBeingFilled } from './filled-day';

/**
 * Writes some of a screen's choices into its address, without a new step in the history. A function gets the choices as
 * they are by then: keys may come faster than the screen follows.
 */
export type SearchPatch<Search> = (
  changes: Partial<Search> | ((current: Search) => Partial<Search>),
) => Promise<void>;

/** The function that changes the choices in a screen's address; `read` is what the screen's route reads them by. */
export function useSearchPatch<Search extends object>(
  read: (search: RawSearch) => Search,
): SearchPatch<Search> {
  const router = useRouter();
  return changes => {
    const filledDay = dayBeingFilled();
    return router.navigate({
      to: '.',
      search: current => ({
        ...current,
        ...(typeof changes === 'function' ? changes(read({ ...current })) : changes),
      }),
      state: before => ({ ...before, ...(filledDay !== undefined && { filledDay }) }),
      replace: true,
      // Whoever makes a choice stays where the page is scrolled to; a new page that fills in its first choices begins
      // at its top.
      resetScroll: isArriving(router),
    });
  };
}
