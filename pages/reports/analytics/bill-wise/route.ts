/*
 * Defines the addresses of the three bill reports and how their choices are read from the search
 * part. One parser serves all of them, so a search has the same shape everywhere and each kind
 * leaves aside what it does not use. The column names allowed here for sorting and hiding are
 * those of the column table.
 */
import { createRoute } from '@tanstack/react-router';
import { parseSaleBillFilters, type SaleBillFilters } from '~/kit/filters/sale-bill-filters';
import { AppRoute } from '~/runtime/routes/app-route';
import { askFirst } from '~/runtime/routes/ask-first';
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
import { firstCategoryQueries } from '~/stock/stock-queries';

export const billWiseSortKeys = ['bill', 'item', 'city', 'amount'] as const;
export const billWiseHideable = ['city'] as const;

/**
 * The select field, the printed page and the type of the channel all draw on this list. Its values
 * are compared with the trade_channel of the bills, so they must stay the same words.
 */
export const billWiseChannelOptions = [
  { value: 'wholesale', label: 'Wholesale' },
  { value: 'retail', label: 'Retail' },
] as const;

export interface BillWiseSearch extends ReportSearchCommon, PeriodSearch, SaleBillFilters {
  category: string;
  /** The ids or names of bill series. */
  series: string[];
  channel: (typeof billWiseChannelOptions)[number]['value'];
  /** Shows the returns in place of the bills. */
  returns: boolean;
}

/**
 * A missing or unknown channel becomes wholesale, and returns are off unless asked for. Of the
 * columns to hide only the city is let through: amount and city together leave city.
 */
export function parseBillWiseSearch(search: RawSearch): BillWiseSearch {
  return {
    ...parseReportSearch(search, billWiseSortKeys, billWiseHideable),
    ...parsePeriodSearch(search),
    ...parseSaleBillFilters(search),
    category: searchText(search.category),
    series: searchList(search.series),
    channel: searchChoice(search.channel, billWiseChannelOptions, 'wholesale'),
    returns: searchFlag(search.returns, false),
  };
}

const billWiseSearch = screenSearch(parseBillWiseSearch);

export const AppReportsAnalyticalReportsBillWiseSalesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/bill-wise-sales',
  ...billWiseSearch,
});

export const AppReportsAnalyticalReportsBillWisePurchasesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/bill-wise-purchases',
  ...billWiseSearch,
});

/**
 * This report needs a category before it can ask for bills, so its loader sees to the category
 * queries first.
 */
export const AppReportsAnalyticalReportsDailySalesDetailRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/daily-sales-detail',
  loader: askFirst(...firstCategoryQueries),
  ...billWiseSearch,
});
