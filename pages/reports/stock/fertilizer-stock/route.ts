import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import {
  type RawSearch,
  searchChoice,
  searchFlag,
  searchList,
  searchText,
} from '~/runtime/search/search-readers';

export const fertilizerStockFigureKeys = [
  'yearOpening',
  'receivedBefore',
  'received',
  'totalReceived',
  'issuedBefore',
  'issued',
  'totalIssued',
  'closing',
] as const;
const TEXT_KEYS = ['technical', 'manufacturer'] as const;
export const fertilizerStockSortKeys = ['item', ...TEXT_KEYS, ...fertilizerStockFigureKeys] as const;
export const fertilizerStockHideable = ['serial', ...TEXT_KEYS, ...fertilizerStockFigureKeys] as const;

export const fertilizerStockViews = [
  { value: 'item', label: 'Item wise' },
  { value: 'technical', label: 'Technical wise (tonnes)' },
] as const;

export interface FertilizerStockSearch extends ReportSearchCommon, PeriodSearch {
  /** Its id; the statement is always of one. */
  category: string;
  /** Technical names. */
  tech: string[];
  view: (typeof fertilizerStockViews)[number]['value'];
  /** Also items that nothing was received or issued of. */
  zero: boolean;
}

export function parseFertilizerStockSearch(search: RawSearch): FertilizerStockSearch {
  return {
    ...parseReportSearch(search, fertilizerStockSortKeys, fertilizerStockHideable),
    ...parsePeriodSearch(search),
    category: searchText(search.category),
    tech: searchList(search.tech),
    view: searchChoice(search.view, fertilizerStockViews, 'item'),
    zero: searchFlag(search.zero, false),
  };
}

export const AppReportsStockReportsFertilizerStockRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/fertilizer-stock',
  ...screenSearch(parseFertilizerStockSearch),
});
