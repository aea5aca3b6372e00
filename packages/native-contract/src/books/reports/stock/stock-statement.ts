/*
 * Declares the typed request that reads stock rows for a statement.
 */
import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { type StockRow, stockRowQuery } from './stock-row';

/**
 * `getStockValues` shares this path and query fields; `variant` tells the two apart.
 */
export const getStockStatement = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=statement', {
  query: z.object(stockRowQuery),
}).answers<{ data: { rows: StockRow[] } }>();
