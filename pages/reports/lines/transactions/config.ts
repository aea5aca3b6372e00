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

/** What makes one of the reports on `StockTransactionScreen`. */
export interface StockTransactionReportConfig {
  title: string;
  help: string;
  /** The choices that the report's address may hold. */
  choices: StockTransactionChoices;
  read: (
    search: StockTransactionSearch,
    query: TransactionQuery,
  ) => (asking?: AskingQuery) => Promise<StockTransactionLine[]>;
  /** Whether the list comes by date: its first days are then shown before the rest. */
  comesByDate?: OfSearch<boolean>;
  printTitle: OfSearch<string>;
  /** Lines on paper that stand over the period. */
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
  /** The list can be narrowed to cash or credit bills, and to registered customers or others. */
  saleBills: boolean;
  table: OfSearch<ColumnTable<StockTransactionLine>>;
  levels: OfSearch<StockTransactionLevels>;
  /** Whether the list has one line for each party. */
  summary?: OfSearch<boolean>;
  order?: OfSearch<((a: StockTransactionLine, b: StockTransactionLine) => number) | undefined>;
  /** The text behind the count of a group. */
  groupNote?: (group: ReportGroup, search: StockTransactionSearch) => string;
  /** What an empty list means, where it isn't that nothing was bought or sold. */
  emptyText?: string;
  /** The groups are items, and open their ledgers. */
  opensItems?: boolean;
}
