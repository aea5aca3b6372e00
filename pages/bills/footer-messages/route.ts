import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { searchString } from '~/runtime/search/search-readers';

/** Sale bills, until another kind is chosen; the empty text is a kind of its own: lines of no series. */
export const footerMessagesSearchDefaults = { kind: 'SIN', book: '' };

export const AppSettingsFooterMessagesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/settings/footer-messages',
  ...screenSearch(
    ({ kind, book }) => ({
      kind: kind === undefined ? footerMessagesSearchDefaults.kind : searchString(kind),
      book: searchString(book),
    }),
    footerMessagesSearchDefaults,
  ),
});
