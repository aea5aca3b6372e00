import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import { lineText, longText } from '../text-up-to';

/** Stock that was broken, spoilt or lost, and now and then found. */
const stockAdjustment = z.object({
  /** Empty for a new entry. */
  id: lineText,
  product: lineText,
  /** Empty for stock without a batch. */
  stock_batch: lineText,
  adjustment_date: z.iso.date(),
  /** Below zero for what is lost. */
  quantity_change: z.number(),
  reason: lineText,
  narration: longText,
  item_name: lineText,
  sku: lineText,
  batch_number: lineText,
});
export type StockAdjustment = z.infer<typeof stockAdjustment>;

const day = z.optional(z.iso.date());

export const listStockAdjustments = endpoint('GET', '/api/zarvo/stock-adjustments', {
  /** The whole year and every item, where nothing is said. */
  query: z.object({ from: day, to: day, product: z._default(lineText, '') }),
}).answers<{ data: StockAdjustment[] }>();

const entry = { body: stockAdjustment };
const editedAdjustment = z.extend(stockAdjustment, {
  /** The entry that the page knew: only what differs from it is changed. Without it, everything is. */
  laid_over: z.optional(stockAdjustment),
});

export const createStockAdjustment = endpoint('POST', '/api/zarvo/stock-adjustments', entry).answers<{
  data: string;
}>();
export const updateStockAdjustment = endpoint('PUT', '/api/zarvo/stock-adjustments/:id', {
  body: editedAdjustment,
}).answers<{ before: StockAdjustment }>();
export const removeStockAdjustment = endpoint('DELETE', '/api/zarvo/stock-adjustments/:id').answers();
