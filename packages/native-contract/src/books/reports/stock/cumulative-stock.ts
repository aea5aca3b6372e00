import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { type StockRow, stockRowQuery } from './stock-row';

export interface CumulativeStockRow extends StockRow {
  /** On credit bills; with `cash_sales` they are all sales of the period. */
  dealer_sales: number;
  cash_sales: number;
  /** Since the start of the year; returns aren't taken off. */
  cumulative_sales: number;
}

export const getCumulativeStock = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=cumulative', {
  query: z.object(stockRowQuery),
}).answers<{ data: { rows: CumulativeStockRow[] } }>();
