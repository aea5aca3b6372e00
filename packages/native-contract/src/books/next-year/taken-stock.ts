import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';

// The closing stock that somebody has counted, and took to the year after these books. Amounts are in rupees.

export interface TakenStock {
  /** The last day of these books, whose stock it is. */
  day: string;
  /** 2026-27; empty where that year isn't here, or doesn't follow these books. */
  next_year: string;
  /** What that year opens with by count, late entries included; null where the stock's valuation is taken over. */
  amount: number | null;
}

export const readTakenStock = endpoint('GET', '/api/zarvo/taken-stock').answers<{ data: TakenStock }>();

/** What an account of the next year would open with; below zero in credit. */
export interface NewOpening {
  name: string;
  amount: number;
}

/** Without an amount, by the stock's valuation. */
export const previewTakenStock = endpoint('GET', '/api/zarvo/taken-stock/openings', {
  query: z.object({ closing_stock: z.optional(z.coerce.number()) }),
}).answers<{ data: NewOpening[] }>();

/** The next year takes it over as it does late entries. */
export const takeStock = endpoint('POST', '/api/zarvo/taken-stock', {
  body: z.object({ closing_stock: z.optional(z.number()) }),
}).answers();
