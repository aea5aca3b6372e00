import type { ReportLine } from '~/kit/report/report-view';

/** What the stock ledger keeps in its address; nearly every stock report links to it. */
export interface StockLedgerSearch {
  item: string;
  /** Shown until the items are loaded, or when the item is no longer among them. */
  item_name: string;
  start_date?: string | undefined;
  end_date?: string | undefined;
  /** A line for each bill, or one with the sales of a day. */
  mode: 'bills' | 'summary';
  /** Returns have columns of their own. */
  returns: boolean;
  hide: string[];
  at: string;
}

export const stockLedgerDefaults: StockLedgerSearch = {
  item: '',
  item_name: '',
  mode: 'bills',
  returns: true,
  hide: [],
  at: '',
};

/** The way from a report's line to the ledger of its item. */
export function stockLedgerSearch(line: ReportLine, start: string, end: string): StockLedgerSearch {
  return {
    ...stockLedgerDefaults,
    item: line.item,
    item_name: line.text.itemName || line.name,
    start_date: start,
    end_date: end,
  };
}
