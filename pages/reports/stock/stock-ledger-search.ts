import type { ReportLine } from '~/kit/report/report-view';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchFlag, searchText } from '~/runtime/search/search-readers';

/** Whether the ledger has a line for each bill, or one with the sales of a day. */
export const stockLedgerModes = [
  { value: 'bills', label: 'Bill wise' },
  { value: 'summary', label: 'Summary' },
] as const;

export type StockLedgerMode = (typeof stockLedgerModes)[number]['value'];

export const stockLedgerHideable = ['particulars', 'bill', 'batch', 'mfg', 'exp'] as const;

/** What the stock ledger keeps in its address; nearly every stock report links to it. */
export interface StockLedgerSearch extends ReportSearchCommon, PeriodSearch {
  item: string;
  /** The name of the item, shown until the items are loaded, or when it is no longer among them. */
  item_name: string;
  mode: StockLedgerMode;
  /** Returns have columns of their own. */
  returns: boolean;
}

export function parseStockLedgerSearch(search: RawSearch): StockLedgerSearch {
  return {
    ...parseReportSearch(search, [], stockLedgerHideable),
    ...parsePeriodSearch(search),
    item: searchText(search.item),
    item_name: searchText(search.item_name),
    mode: searchChoice(search.mode, stockLedgerModes, 'bills'),
    returns: searchFlag(search.returns, true),
  };
}

/** The address of the ledger of a report's item. */
export function stockLedgerSearch(
  line: Pick<ReportLine, 'item' | 'name' | 'text'>,
  start: string,
  end: string,
): Partial<StockLedgerSearch> {
  const item_name = line.text.itemName || line.name;
  return { item: line.item, item_name, start_date: start, end_date: end };
}
