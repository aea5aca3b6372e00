/*
 * Shows the closing stock valuation as on one day, in the same ClosingStock component as the
 * statement but without a choice of report. Date and tax come from the address, go into the query,
 * and return to the address through patch when they are changed.
 */
import {
  getClosingStockValuation,
  type ValuedItem,
} from '@zarvo/native-contract/books/reports/stock/closing-stock-valuation';
import { useMemo } from 'react';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportDate } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { booksQuery } from '~/runtime/books/call-books';
import { ClosingStock } from './closing-stock';
import { closingStockLineFromValuation } from './model';
import { AppReportsStockReportsClosingStockValuationRoute as Route } from './route';
import { parseClosingStockValuationSearch } from './search';

/**
 * Kept outside the component so that rows stays the same array between renders until an answer
 * comes.
 */
const NO_ROWS: ValuedItem[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { tax_mode } = search;
  const patch = useSearchPatch(parseClosingStockValuationSearch);
  const day = useReportDate(search.as_on_date, date => void patch({ as_on_date: date }));
  // The method is fixed, not a choice of the user. Without "as const" its type would widen to any
  // string.
  const query = { as_on_date: day.end, method: 'purchase_layers', tax_mode } as const;
  const { answer, state } = useReportAnswer(
    booksQuery(getClosingStockValuation, { query }),
    Boolean(day.end),
  );
  // Here the data is the list of rows itself, while the statement's answer has it under rows.
  const rows = answer?.data ?? NO_ROWS;
  const lines = useMemo(() => rows.map(closingStockLineFromValuation), [rows]);

  return (
    <ClosingStock
      title="Closing Stock Valuation"
      help="The closing stock value the trading account and balance sheet use: remaining purchase receipts newest first, then opening lots; opening stock without a cost of its own counts at the item's Op. price, or else at its purchase price."
      search={search}
      patch={patch}
      lines={lines}
      state={state}
      day={day}
      tax={tax_mode}
      onDay={date => void patch({ as_on_date: date })}
      onTax={value => void patch({ tax_mode: value })}
    />
  );
}
