/*
 * Registers the bill books address under the app route and reduces its raw search to a view, a
 * kind and a search text that the screen reads.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type RawSearch, searchString } from '~/runtime/search/search-readers';

export interface BillBooksSearch {
  view: 'books' | 'series' | 'vouchers';
  kind: string;
  q: string;
}

export function parseBillBooksSearch(search: RawSearch): BillBooksSearch {
  // A view that isn't known opens the bill books: view=foo gives books.
  return {
    view: search.view === 'series' || search.view === 'vouchers' ? search.view : 'books',
    kind: searchString(search.kind),
    q: searchString(search.q),
  };
}

export const AppSettingsBillBooksRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/settings/bill-books',
  ...screenSearch(parseBillBooksSearch),
});
