import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { saleBillQuery } from '../lines/bill-lines';
import { periodQuery } from '../report-query';

/** What was sold or bought of a product; returns aren't taken off. */
export interface ProductAnalysisRow {
  product_id: string;
  product: string;
  sku: string;
  hsn: string;
  register_page: string;
  quantity: number;
  /** After discounts, with GST. */
  analysis_amount: number;
  /** Goods received and not yet billed, whose cost nobody wrote down: they count in the quantity alone. */
  unpriced_lines: number;
  /** The quantity of such goods; books of an older version don't tell. */
  unpriced_quantity?: number;
}

export const getProductAnalysis = endpoint('GET', '/api/zarvo/analytical-reports/product-analysis', {
  query: z.object({
    ...periodQuery,
    ...saleBillQuery,
    type: z.enum(['SIN', 'PIN']),
    category: z._default(z.string(), ''),
  }),
}).answers<{ data: ProductAnalysisRow[] }>();
