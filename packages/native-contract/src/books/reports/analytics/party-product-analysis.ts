import type { Thousandths } from '@zarvo/values/thousandths';
import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import type { Columns } from '../../columns';
import { saleBillQuery } from '../lines/bill-lines';
import { flag, periodQuery, textList } from '../report-query';

/**
 * An item's line on a bill, or goods that aren't billed yet. All figures are without a sign: a return fills only the
 * `return_…` figures, a bill only the others, so that a summary adds both of every row.
 */
export interface PartyProductRow {
  id: string;
  kind: 'SIN' | 'SR' | 'PIN' | 'PR';
  /** The bill's own mode of payment. */
  payment: string;
  /** Empty for a party without an account, which goes by the name on the bill. */
  party_id: string;
  party_name: string;
  /** The name of the account's type. */
  party_type: string;
  area: string;
  phone: string;
  product_id: string;
  product_name: string;
  company: string;
  group_name: string;
  batch: string;
  /** Empty for goods without a bill. */
  invoice_id: string;
  invoice_number: string;
  /** The shop's own number of the bill, or the paper that came with goods. */
  book_reference: string;
  /** The day on which the books took the bill. */
  date: string;
  quantity: number;
  return_quantity: number;
  /** The quantity at `price`. */
  amount: number;
  return_amount: number;
  /** As the bill has it. */
  recorded_amount: number;
  return_recorded_amount: number;
  /** In litres or kilograms. */
  current_pack_quantity: number;
  return_current_pack_quantity: number;
  /** For a unit with GST after discounts; of purchases with the bill's charges. */
  price: number;
  /** False for goods without a bill and without a price, whose amounts are 0. */
  amount_known: boolean;
}

// The price analyses list every line of a side. A year has more than 100,000, which in full rows would take seconds:
// here they are a list for each field, and tell of their bills, parties and products by number or id.

/** A bill, or goods that none has taken yet: these have no id, and a number below zero. */
export type AnalysedBill = [
  number: number,
  id: string,
  kind: PartyProductRow['kind'],
  /** The id of the account; empty without one. */
  party: string,
  invoiceNumber: string,
  /** The day on which the books took it, and its own. */
  date: string,
  invoiceDate: string,
  /** Of goods from a party without an account. */
  partyName?: string,
];

export interface AnalysedLine {
  /** The bill's number here, not the printed one. */
  bill: number;
  id: string;
  product: string;
  batch: string;
  units: Thousandths;
  /** With GST after discounts, of purchases with the bill's charges; null where nobody knows the price. */
  paise: number | null;
  /** For a unit with GST; 0 where none was agreed. */
  agreed: number;
  /** The paper that the goods came with. */
  reference: string;
  /** These two lists have no entries but for what suppliers supplied. */
  made: string;
  expiry: string;
}

export interface PriceAnalysis {
  bills: AnalysedBill[];
  lines: Columns<AnalysedLine>;
  /** The goods that had come or gone before they were billed. */
  goods: [line: string, reference: string, date: string][];
  /** What parties without an account are called. */
  cash_name: 'Cash Sales' | 'Cash Purchases';
}

/** What each party took, line by line: less what came back, which is below zero. */
export type GroupTurnover = Columns<{
  /** The id of the account; for a party without one its name and place on the bill, on two lines. */
  party: string;
  product_id: string;
  units: Thousandths;
  /** With GST. */
  paise: number;
}>;

const analysisQuery = {
  ...periodQuery,
  ...saleBillQuery,
  kind: z.enum(['sales', 'purchases']),
};

const detail = z.optional(z.literal('detail'));
const netRate = z.optional(z.literal('net_rate'));

/** The analyses that set parties against products: one address, and an endpoint for each of its reports. */
export const partyProductAnalysisApi = {
  /** What one party bought or supplied, with its returns. */
  partyProduct: endpoint('GET', '/api/zarvo/analytical-reports/party-product-analysis?report=party_product', {
    query: z.object({
      ...analysisQuery,
      view: detail,
      value_basis: netRate,
      returns: z.optional(z.literal('include')),
      /** The id of the party's account. */
      accounts: z.string(),
    }),
  }).answers<{ data: { rows: PartyProductRow[] } }>(),

  /** Who bought or supplied one product; returns are left out. */
  productParty: endpoint('GET', '/api/zarvo/analytical-reports/party-product-analysis?report=product_party', {
    query: z.object({
      ...analysisQuery,
      view: detail,
      value_basis: netRate,
      returns: z.optional(z.literal('exclude')),
      /** The item's id. */
      products: z.string(),
    }),
  }).answers<{ data: { rows: PartyProductRow[] } }>(),

  /** All lines of one side, against what was agreed with the parties. */
  priceAnalysis: endpoint(
    'GET',
    '/api/zarvo/analytical-reports/party-product-analysis?report=price_analysis',
    {
      query: z.object({
        ...analysisQuery,
        view: detail,
        value_basis: netRate,
        returns: z.optional(z.literal('include')),
        order: z.optional(z.literal('party')),
        /** Only the parties that stand first: a page shows them until the whole is there. */
        beginning: flag,
      }),
    },
  ).answers<{ data: PriceAnalysis }>(),

  /** Purchases from suppliers with their returns, and what was sold to those suppliers. */
  supplierAnalysis: endpoint(
    'GET',
    '/api/zarvo/analytical-reports/party-product-analysis?report=supplier_analysis',
    {
      query: z.object({
        ...periodQuery,
        kind: z.optional(z.literal('purchases')),
        view: detail,
        returns: z.optional(z.literal('include')),
        with_tax: z.optional(z.literal('source')),
        party_type: z.optional(z.literal('supplier')),
      }),
    },
  ).answers<{ data: PriceAnalysis }>(),

  /** Each party's quantities and turnover by product group. */
  groupTurnover: endpoint(
    'GET',
    '/api/zarvo/analytical-reports/party-product-analysis?report=group_turnover',
    {
      query: z.object({
        ...analysisQuery,
        view: z.optional(z.literal('summary')),
        group_by: z.optional(z.literal('group')),
        units: z.optional(z.literal('current_pack')),
        with_tax: flag,
        returns: z.optional(z.literal('include')),
        party_type: z._default(z.enum(['both', 'customer', 'farmer', 'supplier']), 'both'),
        /** Names of the companies whose groups are asked for; all without one. */
        companies: textList,
      }),
    },
  ).answers<{ data: GroupTurnover }>(),
} as const;
