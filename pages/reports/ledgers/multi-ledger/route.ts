import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { searchMarks } from '~/runtime/search/marks';
import { type RawSearch, searchFlag, searchText } from '~/runtime/search/search-readers';
import { type LedgerSearch, parseLedgerSearch } from '../ledger-search';

export interface MultiLedgerSearch extends LedgerSearch {
  /** An account type's id, or `OTHER_ACCOUNTS`. */
  type: string;
  /** A salesman or group. */
  rep: string;
  /** Chosen one by one, in place of all that type and salesman leave. */
  accounts: string[];
  /** A new page for each account. */
  pages: boolean;
}

/** Stands for the accounts of trade, cash and banks among the types. */
export const OTHER_ACCOUNTS = '__source_others';

export function parseMultiLedgerSearch(search: RawSearch): MultiLedgerSearch {
  return {
    ...parseLedgerSearch(search),
    type: searchText(search.type),
    rep: searchText(search.rep),
    accounts: searchMarks(search.accounts),
    pages: searchFlag(search.pages, false),
  };
}

export const AppReportsFinancialReportsMultiLedgerRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/multi-ledger',
  ...screenSearch(parseMultiLedgerSearch),
});
