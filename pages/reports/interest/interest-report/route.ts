import { createRoute } from '@tanstack/react-router';
import { roundToPaise } from '@zarvo/values/rounding';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { searchMarks } from '~/runtime/search/marks';
import { type RawSearch, searchChoice, searchNumber, searchText } from '~/runtime/search/search-readers';
import { type LedgerSearch, parseLedgerSearch } from '../../ledgers/ledger-search';

export const interestReportModes = [
  { value: 'single', label: 'Single' },
  { value: 'multiple', label: 'Multiple' },
  { value: 'bill-wise', label: 'Bill Wise' },
] as const;

export const interestSideOptions = [
  { value: 'debit', label: 'On Dr balance' },
  { value: 'credit', label: 'On Cr balance' },
  { value: 'both', label: 'Both Dr and Cr' },
] as const;

/** The choice of all accounts. It is one to be made, since every account at once is much to charge and to read. */
export const EVERY_TYPE = 'all';

export interface InterestReportSearch extends LedgerSearch {
  mode: (typeof interestReportModes)[number]['value'];
  /**
   * The id of the one account. Where many are charged, `type` has their type or `EVERY_TYPE`, or they are chosen one by
   * one.
   */
  account: string;
  type: string;
  accounts: string[];
  side: (typeof interestSideOptions)[number]['value'];
  debit_rate: number;
  debit_basis: number;
  credit_rate: number;
  credit_basis: number;
  credit_days: number;
}

/** Reads the choices. Those that belong to another method are left out, so that they can't come back unseen. */
export function parseInterestReportSearch(search: RawSearch): InterestReportSearch {
  const mode = searchChoice(search.mode, interestReportModes, 'single');
  const isMany = mode === 'multiple';
  const rate = (value: unknown) => roundToPaise(searchNumber(value, 12, 0, 99.99));
  const days = (value: unknown, otherwise: number, least: number) =>
    Math.round(searchNumber(value, otherwise, least, 999));
  return {
    ...parseLedgerSearch(search),
    mode,
    account: isMany ? '' : searchText(search.account),
    type: isMany ? searchText(search.type) : '',
    accounts: isMany ? searchMarks(search.accounts) : [],
    side: isMany ? 'both' : searchChoice(search.side, interestSideOptions, 'both'),
    debit_rate: rate(search.debit_rate),
    debit_basis: days(search.debit_basis, 360, 1),
    credit_rate: rate(isMany ? undefined : search.credit_rate),
    credit_basis: days(isMany ? undefined : search.credit_basis, 360, 1),
    credit_days: mode === 'bill-wise' ? days(search.credit_days, 0, 0) : 0,
  };
}

export const AppReportsFinancialReportsInterestReportRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/interest-report',
  ...screenSearch(parseInterestReportSearch),
});
