import { useNavigate } from '@tanstack/react-router';
import type { RawSearch } from '~/runtime/search/search-readers';

/**
 * Writes some of a screen's choices into its address, in place of the entry that is there. A function gets the
 * choices as they are by then: keys may come faster than the screen follows.
 */
export type SearchPatch<Search> = (
  changes: Partial<Search> | ((current: Search) => Partial<Search>),
) => Promise<void>;

/** `read` is what the screen's route reads its address by. */
export function useSearchPatch<Search extends object>(
  read: (search: RawSearch) => Search,
): SearchPatch<Search> {
  const navigate = useNavigate();
  return changes =>
    navigate({
      to: '.',
      search: current => ({
        ...current,
        ...(typeof changes === 'function' ? changes(read({ ...current })) : changes),
      }),
      replace: true,
      // The list has scrolled by itself to the row that the same key made current.
      resetScroll: false,
    });
}
