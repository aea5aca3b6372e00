/*
 * Defines the address of the technical stock statement and its choices. The parser adds the view
 * to what the shared technical stock search reads, and the route runs it through screenSearch. The
 * key lists serve both the parser and the screen.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type RawSearch, searchChoice } from '~/runtime/search/search-readers';
import { parseTechnicalStockSearch, type TechnicalStockSearch } from '../technical-stock-search';

const techStockFigureKeys = [
  'opening',
  'inward',
  'total',
  'dealer',
  'cash',
  'outward',
  'closing',
  'cumulative',
] as const;
/**
 * Unlike the item, the technical name can be both sorted by and hidden; the serial number can only
 * be hidden.
 */
export const techStockSortKeys = ['item', 'technical', ...techStockFigureKeys] as const;
export const techStockHideable = ['serial', 'technical', ...techStockFigureKeys] as const;

export const techStockViews = [
  { value: 'item', label: 'Item wise' },
  { value: 'company', label: 'Company wise' },
] as const;

export interface TechStockSearch extends TechnicalStockSearch {
  view: (typeof techStockViews)[number]['value'];
}

/**
 * Without a usable view in the address the statement opens by item.
 */
export function parseTechStockSearch(search: RawSearch): TechStockSearch {
  return {
    ...parseTechnicalStockSearch(search, techStockSortKeys, techStockHideable),
    view: searchChoice(search.view, techStockViews, 'item'),
  };
}

export const AppReportsStockReportsTechStockStatementRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/tech-stock-statement',
  ...screenSearch(parseTechStockSearch),
});
