/*
 * Defines the address of the drafts screen and the choices kept in its search part. The parser
 * turns raw search values into a complete DraftsSearch, so the screen needs no fallbacks of its
 * own.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type RawSearch, searchChoice, searchText } from '~/runtime/search/search-readers';

export const draftsShowOptions = [
  { value: 'all', label: 'All entries' },
  { value: 'bill', label: 'Bills' },
  { value: 'note', label: 'Notes & other purchases' },
  { value: 'voucher', label: 'Receipts, payments & journals' },
] as const;

export interface DraftsSearch {
  show: (typeof draftsShowOptions)[number]['value'];
  q: string;
  /**
   * The id of the draft that was opened last from the list, where the cursor returns.
   */
  at: string;
}

export function parseDraftsSearch(search: RawSearch): DraftsSearch {
  return {
    show: searchChoice(search.show, draftsShowOptions, 'all'),
    q: searchText(search.q),
    at: searchText(search.at),
  };
}

export const AppTransactionsDraftsRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/transactions/drafts',
  ...screenSearch(parseDraftsSearch),
});
