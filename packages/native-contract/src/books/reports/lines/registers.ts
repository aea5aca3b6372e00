import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';
import { saleBillQuery } from './bill-lines';
import type { BillTable } from './bill-table';

interface RegisterSale {
  id: string;
  date: string;
  number: string;
  /** Whatever isn't on credit stands with cash. */
  mode: 'cash' | 'credit';
  account_name: string;
  party_id: string;
}

interface SoldLine {
  id: string;
  product_id: string;
  /** In thousandths. */
  units: number;
  /** As it was typed, with GST or before it. */
  entered_price: number;
  /** With GST: the lines of a bill make its total without charges. */
  paise: number;
}

/** The sales by date with their item lines. */
export interface SalesRegister extends BillTable<RegisterSale, SoldLine> {
  products: [id: string, name: string][];
  /** Of the parties that have one. */
  areas: [party: string, area: string][];
}

interface PartyProductRow {
  account_name: string;
  /** Empty for a group of products. */
  product_id: string;
  product_name: string;
  company: string;
  /** Goods without a bill and without a price: they count in quantities alone. */
  unpriced_lines: number;
}

/** What was bought of a product from a supplier; returns aren't taken off. */
export interface PurchaseRegisterRow extends PartyProductRow {
  party_id: string;
  area: string;
  quantity: number;
  amount: number;
}

/** What was sold of a product to a customer. */
export interface RepresentativeSalesRow extends PartyProductRow {
  account_id: string;
  representative: string;
  sales_quantity: number;
  return_quantity: number;
  net_quantity: number;
  sales: number;
  returns: number;
  net: number;
}

export const getSalesRegister = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=product-sales-register',
  { query: z.object({ ...periodQuery, ...saleBillQuery, category: z.optional(z.string()) }) },
).answers<{ data: SalesRegister }>();

export const getPurchaseRegister = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=product-purchase-register',
  { query: z.object(periodQuery) },
).answers<{ data: { rows: PurchaseRegisterRow[] } }>();

/** A list that travels as JSON; all without one. */
const names = z._default(
  z.pipe(
    z.string(),
    z.transform((text, context): string[] => {
      try {
        return z.array(z.string()).parse(JSON.parse(text));
      } catch {
        context.issues.push({ code: 'custom', message: 'Expected a list.', input: text });
        return z.NEVER;
      }
    }),
  ),
  [],
);

export const getRepresentativeSales = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=representative-sales',
  {
    query: z.object({
      ...periodQuery,
      ...saleBillQuery,
      /** Converted, products stand in their groups, in litres or kilograms. */
      units: z._default(z.enum(['units', 'converted']), 'units'),
      /** Names of item companies, and ids of items. */
      companies: names,
      products: names,
    }),
  },
).answers<{ data: { rows: RepresentativeSalesRow[] } }>();
