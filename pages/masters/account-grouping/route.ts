/*
 * Defines the route of the grouping screen, whose type, place and Find text live in the URL and so
 * survive a reload.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type RawSearch, searchText } from '~/runtime/search/search-readers';

export const accountsGroupingSearchDefaults = { type: '', place: '', q: '' };

/**
 * The screen hands this same reader to useSearchPatch, so changed choices and opened links are
 * read alike.
 */
export function parseGroupingSearch({ type, place, q }: RawSearch): typeof accountsGroupingSearchDefaults {
  return { type: searchText(type), place: searchText(place), q: searchText(q) };
}

export const AppAccountsGroupingRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/accounts/grouping',
  ...screenSearch(parseGroupingSearch),
});
