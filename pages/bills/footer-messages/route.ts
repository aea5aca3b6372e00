import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type RawSearch, searchString } from '~/runtime/search/search-readers';

export function parseFooterSearch({ kind, book }: RawSearch) {
  return {
    // Sale bills, until another kind is chosen; the empty text is a kind of its own: lines of no series.
    kind: kind === undefined ? 'SIN' : searchString(kind),
    book: searchString(book),
  };
}

export const AppSettingsFooterMessagesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/settings/footer-messages',
  ...screenSearch(parseFooterSearch),
});
