import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';

export interface BatchStockRow {
  item_id: string;
  item_name: string;
  /** Empty for the stock without a batch, which has no dates. */
  batch_number: string;
  manufactured: string;
  expiry: string;
  quantity: number;
}

/** The stock as it is now: every saved document counts, whatever its date. */
export const getBatchWiseStock = endpoint('GET', '/api/zarvo/stock-reports/batch-wise-stock', {
  query: z.object({
    category: z.optional(z.string()),
    /** With either, only batches that expire within these days. */
    expiry_from: z.optional(z.iso.date()),
    expiry_to: z.optional(z.iso.date()),
    balance: z._default(z.enum(['positive', 'negative', 'all']), 'all'),
    order: z.optional(z.literal('product')),
  }),
}).answers<{ data: BatchStockRow[] }>();
