import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { taxMode } from '../report-query';
import { stockRowQuery } from './stock-row';
import type { UnvaluedStock } from './unvalued-stock';

/** One item at the close of a day, worth what final accounts value it at. */
export interface ClosingStockRow extends Omit<UnvaluedStock, 'unpriced'> {
  item_id: string;
  item_name: string;
  company_name: string;
  category_name: string;
  gst_rate: number;
  closing_stock: number;
  /** Of the units that are valued. */
  rate: number;
  value: number;
  /** Units without any price, which add nothing. */
  unknown_quantity: number;
  /** What the value is made of: "10 × 265.00, 4 × 250.00". */
  cost_layers: string;
}

/** The stock at the end of the last day. */
const query = z.object({
  ...stockRowQuery,
  tax_basis: taxMode,
  /** Only items that have this rate now. */
  gst_rate: z.optional(z.coerce.number()),
});

interface ClosingStockAnswer {
  data: { rows: ClosingStockRow[] };
}

export const getClosingStock = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=closing_stock', {
  query,
}).answers<ClosingStockAnswer>();

export const getGstClosingStock = endpoint(
  'GET',
  '/api/zarvo/stock-reports/extended?variant=gst_closing_stock',
  { query },
).answers<ClosingStockAnswer>();

/** Also items that never had any stock. */
export const getCostStock = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=cost_stock', {
  query,
}).answers<ClosingStockAnswer>();
