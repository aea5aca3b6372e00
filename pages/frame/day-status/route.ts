/*
 * Declares the `/status` route under the app route and reads its search, so that the screen gets a
 * text for `at`, empty when there is none, and a list for `fold`.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { optionalString, searchList } from '~/runtime/search/search-readers';

/** `fold` names the sections that are folded. */
export const statusSearchDefaults = { at: '', fold: [] as string[] };

export const AppStatusRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/status',
  ...screenSearch(
    search => ({ at: optionalString(search.at) ?? '', fold: searchList(search.fold) }),
    statusSearchDefaults,
  ),
});
