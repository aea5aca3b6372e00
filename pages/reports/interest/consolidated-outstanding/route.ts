/*
 * Defines the address of the consolidated outstanding report and reads its search, adding three
 * switches to the choices shared by the interest reports on parties.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type RawSearch, searchFlag } from '~/runtime/search/search-readers';
import { type InterestPartySearch, parseInterestPartySearch } from '../parties/party-search';

export interface ConsolidatedOutstandingSearch extends InterestPartySearch {
  /** Shows the balances alone, without interest. */
  principal: boolean;
  /** Lists parties without an area, too. */
  unassigned: boolean;
  /** Lists parties that come to nothing, too. */
  settled: boolean;
}

export function parseConsolidatedOutstandingSearch(search: RawSearch): ConsolidatedOutstandingSearch {
  // Parties without an area are listed unless the address says otherwise, while the other two
  // switches start off. The 9999 is the same limit that the fields set for the days of the year.
  return {
    ...parseInterestPartySearch(search, 9999),
    principal: searchFlag(search.principal, false),
    unassigned: searchFlag(search.unassigned, true),
    settled: searchFlag(search.settled, false),
  };
}

export const AppReportsFinancialReportsConsolidatedOutstandingInterestRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/consolidated-outstanding-interest',
  ...screenSearch(parseConsolidatedOutstandingSearch),
});
