/*
 * Defines the address of the outstanding report and reads its choices with the parser shared by
 * the party reports, adding only its own usual hidden columns.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import type { RawSearch } from '~/runtime/search/search-readers';
import { type InterestPartySearch, parseInterestPartySearch } from '../parties/party-search';

export const outstandingInterestOptionalColumns = ['mobile', 'opening', 'debit', 'credit'] as const;
const USUALLY_HIDDEN = ['opening', 'debit', 'credit'];

export function parseOutstandingInterestSearch(search: RawSearch): InterestPartySearch {
  // Only a missing `hide` takes the usual columns. An empty list is passed on, so a user who shows
  // every column keeps them.
  const hide = search.hide === undefined ? USUALLY_HIDDEN : search.hide;
  return parseInterestPartySearch({ ...search, hide }, 999, outstandingInterestOptionalColumns);
}

export const AppReportsSpecialReportsOutstandingInterestRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/outstanding-interest',
  ...screenSearch(parseOutstandingInterestSearch),
});
