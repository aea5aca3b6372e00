import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import type { RawSearch } from '~/runtime/search/search-readers';

/** The columns of ledgers that may ever be hidden; each report offers those that it has. */
export const ledgerHideable = ['type', 'ref', 'particulars', 'narration', 'company'] as const;

/** What every report on ledgers keeps in its address. */
export interface LedgerSearch extends ReportSearchCommon, PeriodSearch {}

/** Reads the choices. Ledgers stand in the order of their postings, so there is nothing to sort by. */
export function parseLedgerSearch(search: RawSearch): LedgerSearch {
  return { ...parseReportSearch(search, [], ledgerHideable), ...parsePeriodSearch(search) };
}
