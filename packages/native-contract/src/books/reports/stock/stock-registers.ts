import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { flag, periodQuery } from '../report-query';

/** What happened to an item on one day, each from where the last row left it; in units of the item. */
export interface RegisterEntry {
  item_id: string;
  /** Empty for what was there before the period. */
  date: string;
  opening_stock: number;
  purchases: number;
  sales_returns: number;
  sales: number;
  purchase_returns: number;
  /** Below zero for stock that was added. */
  leakage: number;
  closing_stock: number;
  /** From whom it came, or to whom it was returned. */
  party_name: string;
  /** Number of the bill, or what else changed the stock: "Damage". */
  reference: string;
  /** When the row is one bill. */
  invoice_id: string;
  /** Of the bill that `reference` names. */
  document_date: string;
  batch_number: string;
  manufactured: string;
  expiry: string;
  /** The bills on which it was sold, with the buyer where there is one. */
  sale_reference: string;
  remarks: string;
}

/** The first row of each item also tells what a register says of it. */
export interface RegisterOpening extends RegisterEntry {
  item_name: string;
  company_name: string;
  technical_name: string;
  register_page: string;
  cib_registration_number: string;
  cib_registration_date: string;
  manufacturer_name: string;
  manufacturer_short_name: string;
}

export type RegisterRow = RegisterOpening | RegisterEntry;

const registerQuery = { ...periodQuery, category: z.optional(z.string()) };

export const getAppendixB = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=appendix_b', {
  query: z.object({
    ...registerQuery,
    /** What a day sold of a batch in one row, not bill by bill. */
    summary: flag,
    /** Only items with a technical name. */
    with_technical: flag,
  }),
}).answers<{ data: { rows: RegisterRow[] } }>();

export const getFormN = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=form_n', {
  query: z.object(registerQuery),
}).answers<{ data: { rows: RegisterRow[] } }>();

export const getStockRegister = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=retail_register', {
  query: z.object(registerQuery),
}).answers<{ data: { rows: RegisterRow[] } }>();

export const getRetailStockRegister = endpoint(
  'GET',
  '/api/zarvo/stock-reports/extended?variant=retail_fertilizer',
  { query: z.object(registerQuery) },
).answers<{ data: { rows: RegisterRow[] } }>();
