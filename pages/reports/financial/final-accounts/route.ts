/*
 * Defines the addresses of the trading account, profit and loss and balance sheet, and reads their
 * search values. All three share one parser, so a link from one statement to another can carry the
 * day, the tax mode and the closing stock along unchanged.
 */
import { createRoute } from '@tanstack/react-router';
import { parseAmountText } from '~/kit/figures/amount-text';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type ReportSearchCommon, reportSearchDefaults } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchDate } from '~/runtime/search/search-readers';
import { parseStatementSearch } from '../statement-search';

/**
 * `as const` keeps the values literal, and the type of `tax_mode` is derived from them; a choice
 * added here widens that type as well.
 */
export const finalAccountsTaxModes = [
  { value: 'inclusive', label: 'Inclusive' },
  { value: 'exclusive', label: 'Exclusive' },
] as const;

/**
 * The parser accepts this column for all three statements, though only the balance sheet's print
 * looks at it.
 */
export const balanceSheetHideable = ['group'] as const;

export interface FinalAccountsSearch extends ReportSearchCommon {
  as_on_date: string | undefined;
  tax_mode: (typeof finalAccountsTaxModes)[number]['value'];
  /** The closing stock that the user typed; without it the stock is valued. */
  closing_stock: number | undefined;
}

export const finalAccountsDefaults = { ...reportSearchDefaults, tax_mode: 'inclusive' } as const;

/**
 * The common choices are spread first, so the statement's own fields win over any of the same
 * name.
 */
export function parseFinalAccountsSearch(search: RawSearch): FinalAccountsSearch {
  return {
    ...parseStatementSearch(search, balanceSheetHideable),
    as_on_date: searchDate(search.as_on_date),
    tax_mode: searchChoice(search.tax_mode, finalAccountsTaxModes, finalAccountsDefaults.tax_mode),
    closing_stock: parseAmountText(search.closing_stock),
  };
}

export const AppReportsFinancialReportsTradingAccountRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/trading-account',
  ...screenSearch(parseFinalAccountsSearch),
});

export const AppReportsFinancialReportsProfitAndLossRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/profit-and-loss',
  ...screenSearch(parseFinalAccountsSearch),
});

export const AppReportsFinancialReportsBalanceSheetRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/balance-sheet',
  ...screenSearch(parseFinalAccountsSearch),
});
