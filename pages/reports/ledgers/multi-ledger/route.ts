import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { searchMarks } from '~/runtime/search/marks';
import { type RawSearch, searchFlag, searchText } from '~/runtime/search/search-readers';
import { type LedgerSearch, parseLedgerSearch } from '../ledger-search';

export interface MultiLedgerSearch extends LedgerSearch {
  /** The id of an account type, or `OTHER_ACCOUNTS`. */
  type: string;
  /** The name of a representative. */
  rep: string;
  /** The ids of accounts that were chosen one by one, in place of all that type and representative leave. */
  accounts: string[];
  /** Each account begins on a new page. */
  pages: boolean;
}

/** The choice of one type for all accounts of trade, cash and banks. */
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
