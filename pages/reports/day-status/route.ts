/*
 * Registers the day status address and reads from it the row to return to and the folded alert
 * sections.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { optionalString, type RawSearch, searchList } from '~/runtime/search/search-readers';

/**
 * Without at the result is an empty text, so readers can search it without a check.
 */
export function parseDayStatusSearch(search: RawSearch) {
  return {
    at: optionalString(search.at) ?? '',
    /** The names of the folded sections. */
    fold: searchList(search.fold),
  };
}

export const AppStatusRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/status',
  ...screenSearch(parseDayStatusSearch),
});
