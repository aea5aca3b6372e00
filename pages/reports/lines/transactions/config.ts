import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportGroup } from '~/kit/report/report-view';
import type { AskingQuery } from '~/runtime/books/last-answer';
import type { StockTransactionLevels, StockTransactionLine } from './model';
import type { StockTransactionChoices, StockTransactionSearch } from './search';

export interface TransactionQuery {
  start_date: string;
  end_date: string;
  category?: string;
  company?: string;
  payment_mode?: 'cash' | 'credit';
  registration?: 'registered' | 'unregistered';
}

type OfSearch<Value> = (search: StockTransactionSearch) => Value;

/** All that one of the reports on `StockTransactionScreen` is. */
export interface StockTransactionReportConfig {
  title: string;
  help: string;
  /** What its address may hold. */
  choices: StockTransactionChoices;
  read: (
    search: StockTransactionSearch,
    query: TransactionQuery,
  ) => (asking?: AskingQuery) => Promise<StockTransactionLine[]>;
  /** The list begins with the first days. */
  comesByDate?: OfSearch<boolean>;
  printTitle: OfSearch<string>;
  /** Stand on paper over the period. */
  printLines?: OfSearch<string[]>;
  category: boolean;
  /** The report is about one item, and waits for it. */
  item?: boolean;
  company?: boolean;
  batch?: boolean;
  views?: {
    label: string;
    options: readonly { value: string; label: string }[];
    when?: OfSearch<boolean>;
  };
  /** Sales and their returns are narrowed to cash or credit, registered or not. */
  saleBills: boolean;
  table: OfSearch<ColumnTable<StockTransactionLine>>;
  levels: OfSearch<StockTransactionLevels>;
  /** One line for each party. */
  summary?: OfSearch<boolean>;
  order?: OfSearch<((a: StockTransactionLine, b: StockTransactionLine) => number) | undefined>;
  /** Stands behind a group's count. */
  groupNote?: (group: ReportGroup, search: StockTransactionSearch) => string;
  /** Groups are items, and open their ledgers. */
  opensItems?: boolean;
}
