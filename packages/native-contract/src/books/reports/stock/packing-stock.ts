import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { type StockRow, stockRowQuery } from './stock-row';

/** What is in stock at the close of the last day. */
export const getPackingStock = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=packing', {
  query: z.object(stockRowQuery),
}).answers<{ data: { rows: StockRow[] } }>();
