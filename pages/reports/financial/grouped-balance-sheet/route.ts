/*
 * Defines the address of the grouped balance sheet and reads its search values: the day, the view
 * and a typed closing stock, next to the choices common to reports. The columns and the model take
 * the view from here to decide what to show.
 */
import { createRoute } from '@tanstack/react-router';
import { parseAmountText } from '~/kit/figures/amount-text';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type ReportSearchCommon, reportSearchDefaults } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchDate } from '~/runtime/search/search-readers';
import { parseStatementSearch } from '../statement-search';

/**
 * The values are also keys in the model, which looks up the entries and the way to group them by
 * view, so a new view needs an entry in both places. The labels appear on paper.
 */
export const groupedBalanceSheetViews = [
  { value: 'accounts', label: 'A/c wise' },
  { value: 'groups', label: 'Group wise' },
  { value: 'schedules', label: 'Group wise with schedules' },
] as const;

export type GroupedBalanceSheetView = (typeof groupedBalanceSheetViews)[number]['value'];

export const groupedBalanceSheetHideable = ['schedule'] as const;

export interface GroupedBalanceSheetSearch extends ReportSearchCommon {
  as_on_date: string | undefined;
  view: GroupedBalanceSheetView;
  /** The closing stock that the user typed; without it the stock is valued. */
  closing_stock: number | undefined;
}

/**
 * `as const` keeps `accounts` a literal, so that it fits the type of the view.
 */
export const groupedBalanceSheetDefaults = { ...reportSearchDefaults, view: 'accounts' } as const;

export function parseGroupedBalanceSheetSearch(search: RawSearch): GroupedBalanceSheetSearch {
  return {
    ...parseStatementSearch(search, groupedBalanceSheetHideable),
    as_on_date: searchDate(search.as_on_date),
    view: searchChoice(search.view, groupedBalanceSheetViews, groupedBalanceSheetDefaults.view),
    closing_stock: parseAmountText(search.closing_stock),
  };
}

export const AppReportsFinancialReportsBalanceSheetGroupedRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/balance-sheet-grouped',
  ...screenSearch(parseGroupedBalanceSheetSearch),
});
