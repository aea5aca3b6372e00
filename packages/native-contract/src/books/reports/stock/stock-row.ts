import * as z from 'zod/mini';
import { flag, periodQuery } from '../report-query';

/** One item over a period: closing = total − outward, in units of the item. */
export interface StockRow {
  item_id: string;
  item_name: string;
  product_name: string;
  company_name: string;
  technical_name: string;
  packing_label: string;
  /** Litres or kilograms in one unit; 0 for what is counted. */
  packing_factor: number;
  register_page: string;
  opening_stock: number;
  purchases: number;
  sales_returns: number;
  inward: number;
  total: number;
  sales: number;
  purchase_returns: number;
  leakage: number;
  outward: number;
  closing_stock: number;
}

/** What all variants of the stock report are asked with. */
export const stockRowQuery = {
  ...periodQuery,
  /** Also items without stock or movement. */
  include_zero: flag,
  unit: z.optional(z.literal('units')),
  /** By name, or first by company. */
  group_by: z._default(z.enum(['product', 'company']), 'product'),
  order_by: z.optional(z.literal('item')),
};
