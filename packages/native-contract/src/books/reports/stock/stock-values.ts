import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { type StockRow, stockRowQuery } from './stock-row';

/** An item's stock with what it is worth, all in rupees with GST. */
export interface StockValueRow extends StockRow {
  opening_value: number;
  purchase_value: number;
  sale_return_value: number;
  inward_value: number;
  total_value: number;
  sale_value: number;
  purchase_return_value: number;
  outward_value: number;
  closing_value: number;
  /** outward + closing − total */
  gross_profit: number;
  /** Units that were sold before their bill came: their cost is still missing in the profit. */
  sold_unbilled: number;
}

export const getStockValues = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=values', {
  query: z.object(stockRowQuery),
}).answers<{ data: { rows: StockValueRow[] } }>();
