/*
 * Turns the address of the sale batches settings screen into a full set of choices, and hangs its
 * route under the app route with that reader.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { type RawSearch, searchText } from '~/runtime/search/search-readers';

export interface SaleBatchesSearch extends PeriodSearch {
  order: 'date' | 'item';
  batch: 'all' | 'with' | 'none';
  q: string;
  at: string;
}

/**
 * An order or batch outside the known words falls back to the default: order=qty reads as date,
 * batch=some as all.
 */
export function parseSaleBatchesSearch(search: RawSearch): SaleBatchesSearch {
  return {
    ...parsePeriodSearch(search),
    order: search.order === 'item' ? 'item' : 'date',
    batch: search.batch === 'with' || search.batch === 'none' ? search.batch : 'all',
    q: searchText(search.q),
    at: searchText(search.at),
  };
}

export const AppSettingsSaleBatchesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/settings/sale-batches',
  ...screenSearch(parseSaleBatchesSearch),
});
