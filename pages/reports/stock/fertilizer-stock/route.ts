/*
 * Defines the search and the route of the stock statement. The key lists below feed the parser,
 * the column types, the model's sorting and the screen, so one change to them reaches all four.
 * The parser adds the choice of view to what parseTechnicalStockSearch reads.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type RawSearch, searchChoice } from '~/runtime/search/search-readers';
import { parseTechnicalStockSearch, type TechnicalStockSearch } from '../technical-stock-search';

/**
 * These keys must equal the figure names that the model puts on a line, or sorting by them finds
 * nothing.
 */
const fertilizerStockFigureKeys = [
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
/**
 * Item can be sorted by but not hidden, and serial the other way round.
 */
export const fertilizerStockSortKeys = ['item', ...TEXT_KEYS, ...fertilizerStockFigureKeys] as const;
export const fertilizerStockHideable = ['serial', ...TEXT_KEYS, ...fertilizerStockFigureKeys] as const;

export const fertilizerStockViews = [
  { value: 'item', label: 'Item wise' },
  { value: 'technical', label: 'Technical wise (tonnes)' },
] as const;

export interface FertilizerStockSearch extends TechnicalStockSearch {
  view: (typeof fertilizerStockViews)[number]['value'];
}

/**
 * The third argument is the view taken when the search names none, so a bare link opens item wise.
 */
export function parseFertilizerStockSearch(search: RawSearch): FertilizerStockSearch {
  return {
    ...parseTechnicalStockSearch(search, fertilizerStockSortKeys, fertilizerStockHideable),
    view: searchChoice(search.view, fertilizerStockViews, 'item'),
  };
}

export const AppReportsStockReportsFertilizerStockRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/fertilizer-stock',
  ...screenSearch(parseFertilizerStockSearch),
});
