import type { Thousandths } from '@zarvo/values/thousandths';
import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import type { Columns } from '../../columns';
import { periodQuery, textList } from '../report-query';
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
  /** As it was billed, of a party without an account; books of an older version don't tell. */
  place?: string;
}

interface SoldLine {
  id: string;
  product_id: string;
  units: Thousandths;
  /** As it was typed, with GST or before it. */
  entered_price: number;
  /** With GST: the lines of a bill make its total without charges. */
  paise: number;
}

/** The sales by date with their item lines. */
export type SalesRegister = BillTable<RegisterSale, SoldLine>;

/** What registers say of products and parties, sent once and not with each of their lines. */
export interface RegisterNames {
  /** In the order of their names. */
  products: Columns<{
    id: string;
    name: string;
    /** The name that all packings share. */
    group: string;
    group_code: string;
    company: string;
    /** Litres or kilograms in a unit; 0 for what is counted. */
    packing_factor: number;
  }>;
  parties: Columns<{ id: string; name: string; trade_name: string; area: string; representative: string }>;
}

interface PartyProductRow {
  account_name: string;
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

type SoldToCustomers = BillTable<
  {
    /** Empty for a customer without an account, who goes by the name. */
    account_id: string;
    account_name: string;
  },
  Pick<SoldLine, 'product_id' | 'units' | 'paise'>
>;

/** Goods that went or came back without a bill. */
interface CustomerGoods {
  account_id: string;
  account_name: string;
  product_id: string;
  isReturn: boolean;
  units: Thousandths;
  /** Null without a price. */
  paise: number | null;
}

/** What was sold to customers and came back. */
export interface RepresentativeSales {
  sales: SoldToCustomers;
  returns: SoldToCustomers;
  goods: CustomerGoods[];
}

export const getRegisterNames = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=register-names',
).answers<{ data: RegisterNames }>();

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

export const getRepresentativeSales = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=representative-sales',
  {
    query: z.object({
      ...periodQuery,
      ...saleBillQuery,
      /** Names of item companies, and ids of items; none for all. */
      companies: textList,
      products: textList,
    }),
  },
).answers<{ data: RepresentativeSales }>();
