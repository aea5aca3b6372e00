import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';
import { third } from './stock-registers';

/** One receipt, return or day of sales of a lot; what would be 0 or empty isn't sent. */
export interface SeedStockEntry {
  date: string;
  /** Who brought it, after the manufacturer; "Damage" where goods went without a buyer. The item's without it. */
  account_name?: string;
  invoice_number?: string;
  batch?: string;
  manufactured?: string;
  expiry?: string;
  /** Received, as are the weights. */
  packets?: number;
  grams?: number;
  kilograms?: number;
  inward?: number;
  outward?: number;
}

export interface SeedStockItem {
  item_id: string;
  item_name: string;
  product_name: string;
  /** The crop; without its name an item comes without entries, since the register can't have it. */
  technical_name: string;
  /** The manufacturer. */
  account_name: string;
  packing: string;
  /** What was there before the period. */
  opening: number;
  /** Each goes on from where the last one left the stock. */
  entries: SeedStockEntry[];
}

export const getSeedStock = endpoint('GET', '/api/zarvo/special-reports/extended?report=seed-stock', {
  query: z.object({ ...periodQuery, third, units: z.optional(z.literal('units')) }),
}).answers<{ data: { rows: SeedStockItem[] } }>();
