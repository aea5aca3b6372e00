import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';

/** One receipt, return or day of sales of a lot, each from where the last row of the item left it. */
export interface SeedStockRow {
  item_id: string;
  item_name: string;
  product_name: string;
  /** The crop. */
  technical_name: string;
  /** The manufacturer, and who brought it; "Damage" where goods went without a buyer. */
  account_name: string;
  /** "Opening" on the first row of an item. */
  invoice_number: string;
  date: string;
  batch: string;
  manufactured: string;
  expiry: string;
  packing: string;
  /** Received; all three are 0 on other rows. */
  packets: number;
  grams: number;
  kilograms: number;
  opening: number;
  inward: number;
  outward: number;
  closing: number;
}

export const getSeedStock = endpoint('GET', '/api/zarvo/special-reports/extended?report=seed-stock', {
  query: z.object({ ...periodQuery, units: z.optional(z.literal('units')) }),
}).answers<{ data: { rows: SeedStockRow[] } }>();
