/*
 * Defines the address of the trial balance and which choices it may carry. The lists of options
 * and keys are the single source: the types are derived from them, the parser checks a raw search
 * against them, and screen, columns and model read them too. An address therefore reaches the
 * screen with its choices already settled.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import {
  parseReportSearch,
  type ReportSearchCommon,
  reportSearchDefaults,
} from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchFlag } from '~/runtime/search/search-readers';

/**
 * The values stand in addresses, so renaming one changes what saved links open; labels can be
 * reworded freely.
 */
export const trialBalanceOptions = [
  { value: 'transactions', label: 'Transactions only' },
  { value: 'opening', label: 'With opening balance' },
  { value: 'detailed', label: 'Detailed (opening, transactions)' },
] as const;
/**
 * The empty value is a real choice, no grouping, and code tests it as false.
 */
export const trialBalanceGroupOptions = [
  { value: 'type', label: 'Account type' },
  { value: '', label: 'None' },
] as const;

export type TrialBalanceOption = (typeof trialBalanceOptions)[number]['value'];
export type TrialBalanceGrouping = (typeof trialBalanceGroupOptions)[number]['value'];

/**
 * The model also uses these keys to drop accounts without figures and to sort a summary, so a new
 * figure has to be added here.
 */
export const trialBalanceFigureKeys = ['opening', 'trnDebit', 'trnCredit', 'debit', 'credit'] as const;
export const trialBalanceSortKeys = ['account', 'type', ...trialBalanceFigureKeys] as const;
/**
 * Account, debit and credit are missing on purpose: they can't be hidden.
 */
export const trialBalanceHideable = ['type', 'opening', 'trnDebit', 'trnCredit'] as const;

export interface TrialBalanceSearch extends ReportSearchCommon, PeriodSearch {
  option: TrialBalanceOption;
  group: TrialBalanceGrouping;
  /** Shows one line for each group. */
  summary: boolean;
}

/**
 * Must agree with the option lists above, as the parser falls back to these values.
 */
export const trialBalanceSearchDefaults = {
  ...reportSearchDefaults,
  option: 'opening',
  group: 'type',
  summary: false,
} as const;

/**
 * The group is settled first because the summary depends on it: with group '' a summary flag in
 * the address is dropped, so there is no summary without groups.
 */
export function parseTrialBalanceSearch(search: RawSearch): TrialBalanceSearch {
  const group = searchChoice(search.group, trialBalanceGroupOptions, trialBalanceSearchDefaults.group);
  return {
    ...parseReportSearch(search, trialBalanceSortKeys, trialBalanceHideable),
    ...parsePeriodSearch(search),
    option: searchChoice(search.option, trialBalanceOptions, trialBalanceSearchDefaults.option),
    group,
    summary: group !== '' && searchFlag(search.summary, false),
  };
}

export const AppReportsFinancialReportsTrialBalanceRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/trial-balance',
  ...screenSearch(parseTrialBalanceSearch),
});
