/*
 * Defines the routes of the two consolidated reports and the parsers that turn a raw search into
 * typed values. The interest parser builds on the ledger parser, so the account, the panel and the
 * ledger fields are read alike in both.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import {
  type RawSearch,
  searchChoice,
  searchFlag,
  searchNumber,
  searchText,
} from '~/runtime/search/search-readers';
import { type LedgerSearch, parseLedgerSearch } from '../../ledgers/ledger-search';

/**
 * These values are at once the choices, the accepted search values and, through as const, the type
 * of method. A new entry widens all three.
 */
export const consolidatedMethodOptions = [
  { value: 'single', label: 'Single' },
  { value: 'bill-wise', label: 'Bill-wise' },
] as const;

export const consolidatedSideOptions = [
  { value: 'both', label: 'Both' },
  { value: 'debit', label: 'Debit balance' },
  { value: 'credit', label: 'Credit balance' },
] as const;

export interface ConsolidatedLedgerSearch extends LedgerSearch {
  /** The id of a linked account. */
  account: string;
  /** The panel with the company databases and the linked accounts is open. */
  setup: boolean;
}

/**
 * A flat extension of the ledger search, so the shared screen can treat either one as a ledger
 * search.
 */
export interface ConsolidatedInterestSearch extends ConsolidatedLedgerSearch {
  method: (typeof consolidatedMethodOptions)[number]['value'];
  side: (typeof consolidatedSideOptions)[number]['value'];
  debit_rate: number;
  credit_rate: number;
  debit_basis: number;
  credit_basis: number;
  credit_days: number;
}

export function parseConsolidatedLedgerSearch(search: RawSearch): ConsolidatedLedgerSearch {
  return {
    ...parseLedgerSearch(search),
    account: searchText(search.account),
    setup: searchFlag(search.setup, false),
  };
}

export function parseConsolidatedInterestSearch(search: RawSearch): ConsolidatedInterestSearch {
  // Read first, because the credit days below depend on it.
  const method = searchChoice(search.method, consolidatedMethodOptions, 'single');
  // One rule for both bases: 360 as the fallback and a lower bound of 1, so zero is out of range,
  // unlike for the rates.
  const basis = (value: unknown) => searchNumber(value, 360, 1, 9999);
  // Credit days count only bill-wise. A search with credit_days=30 gives 30 there, but 0 with the
  // single method, so a leftover value can't reach the query.
  return {
    ...parseConsolidatedLedgerSearch(search),
    method,
    side: searchChoice(search.side, consolidatedSideOptions, 'both'),
    debit_rate: searchNumber(search.debit_rate, 12, 0, 99.99),
    credit_rate: searchNumber(search.credit_rate, 12, 0, 99.99),
    debit_basis: basis(search.debit_basis),
    credit_basis: basis(search.credit_basis),
    credit_days: method === 'bill-wise' ? searchNumber(search.credit_days, 0, 0, 9999) : 0,
  };
}

export const AppReportsFinancialReportsConsolidatedInterestRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/consolidated-interest',
  ...screenSearch(parseConsolidatedInterestSearch),
});

export const AppReportsFinancialReportsConsolidatedLedgerRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/consolidated-ledger',
  ...screenSearch(parseConsolidatedLedgerSearch),
});
