import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { stockRowQuery } from './stock-row';

/** An item with its first receipt of the period, or one of its further receipts. */
export interface DailyStockRow {
  /** Of the rows, from 1. */
  serial: number;
  /** A further receipt of the item above. */
  detail: boolean;
  item_id: string;
  item_name: string;
  company_name: string;
  reference: string;
  party_name: string;
  batch_number: string;
  manufactured: string;
  expiry: string;
  /** Empty without a bill. */
  invoice_id: string;
  opening_stock: number;
  inward: number;
  total: number;
  outward: number;
  closing_stock: number;
  /** What broke in the period: it lowers the closing stock, and is in no other figure. */
  damage: number;
  mrp: number;
}

/** By company, each line opens with what the one before left; by product, the item's own line closes its stock. */
export const getDailyStock = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=daily_sources', {
  query: z.object({
    ...stockRowQuery,
    category: z.optional(z.string()),
    /** Its name. */
    company: z.optional(z.string()),
  }),
}).answers<{ data: { rows: DailyStockRow[] } }>();
