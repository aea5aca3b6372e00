import { roundSixDecimals } from '@zarvo/values/rounding';
import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { flag, periodQuery } from '../report-query';

/**
 * What happened to an item on one day, or by one bill of it; in units of the item. A year has a hundred thousand of
 * these: what would be 0 or empty isn't sent.
 */
export interface RegisterEntry {
  date: string;
  purchases?: number;
  sales_returns?: number;
  sales?: number;
  purchase_returns?: number;
  /** Below zero for stock that was added. */
  leakage?: number;
  /** From whom it came, or to whom it was returned. */
  party_name?: string;
  /** Number of the bill, or what else changed the stock: "Damage". */
  reference?: string;
  /** When the entry is one bill. */
  invoice_id?: string;
  /** Of the bill that `reference` names. */
  document_date?: string;
  batch_number?: string;
  manufactured?: string;
  expiry?: string;
  /** The bills on which it was sold, with the buyer where there is one. */
  sale_reference?: string;
  remarks?: string;
}

/** An item with what a register says of it. */
export interface RegisterItem {
  item_id: string;
  item_name: string;
  company_name: string;
  technical_name: string;
  register_page: string;
  cib_registration_number: string;
  cib_registration_date: string;
  manufacturer_name: string;
  manufacturer_short_name: string;
  /** What was there before the period. */
  opening_stock: number;
  /** Each goes on from where the last one left the stock. */
  entries: RegisterEntry[];
}

export function stockAfter(
  before: number,
  {
    purchases = 0,
    sales_returns = 0,
    sales = 0,
    purchase_returns = 0,
    leakage = 0,
  }: Omit<RegisterEntry, 'date'>,
): number {
  return roundSixDecimals(before + purchases + sales_returns - sales - purchase_returns - leakage);
}

export const THIRDS = ['first', 'second', 'last'] as const;
export type Third = (typeof THIRDS)[number];
export type RegisterPart = Third | 'beginning';

/** Of the items by name, all without it. */
export const third = z.optional(z.enum(THIRDS));

const registerQuery = {
  ...periodQuery,
  /** In place of a third, the first items alone, which are there at once. */
  third: z.optional(z.enum([...THIRDS, 'beginning'])),
  category: z.optional(z.string()),
};

export const getAppendixB = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=appendix_b', {
  query: z.object({
    ...registerQuery,
    /** What a day sold of a batch in one row, not bill by bill. */
    summary: flag,
    /** Only items with a technical name. */
    with_technical: flag,
  }),
}).answers<{ data: { rows: RegisterItem[] } }>();

export const getFormN = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=form_n', {
  query: z.object(registerQuery),
}).answers<{ data: { rows: RegisterItem[] } }>();

export const getStockRegister = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=retail_register', {
  query: z.object(registerQuery),
}).answers<{ data: { rows: RegisterItem[] } }>();

export const getRetailStockRegister = endpoint(
  'GET',
  '/api/zarvo/stock-reports/extended?variant=retail_fertilizer',
  { query: z.object(registerQuery) },
).answers<{ data: { rows: RegisterItem[] } }>();
