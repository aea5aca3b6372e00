import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';

/** What was sold of one item under one HSN code; returns are not taken off. */
export interface HsnStockRow {
  product_id: string;
  product: string;
  hsn: string;
  /** The item's category. */
  description: string;
  quantity: number;
  taxable: number;
  cgst: number;
  sgst: number;
  igst: number;
}

export const getHsnStock = endpoint('GET', '/api/zarvo/reports/hsn-stock', {
  query: z.object(periodQuery),
}).answers<{ data: HsnStockRow[] }>();
