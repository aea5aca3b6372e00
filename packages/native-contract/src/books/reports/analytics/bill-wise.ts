import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import type { Columns } from '../../columns';
import { saleBillQuery } from '../lines/bill-lines';
import { periodQuery } from '../report-query';

export interface BillWiseBill {
  invoice_id: string;
  invoice_number: string;
  date: string;
  party_name: string;
  city: string;
  series: string;
  series_id: string;
  payment_mode: string;
  trade_channel: 'wholesale' | 'retail';
  /** Of the item lines with GST; with a category, of its lines alone. */
  analysis_amount: number;
  /** The bill's total. */
  net_amount: number;
}

export interface BillWiseAnswer {
  data: {
    /** By date and number. */
    bills: Columns<BillWiseBill>;
    /** All that there are, by name. */
    series: { id: string; name: string }[];
  };
}

const billsQuery = {
  ...periodQuery,
  /** The id of a category that the bills have a line of. */
  category: z._default(z.string(), ''),
  lines: z.optional(z.literal('none')),
};

/** The returns in place of the bills. */
const type = z.optional(z.literal('returns'));

export const getBillWiseSales = endpoint('GET', '/api/zarvo/analytical-reports/bill-wise-sales', {
  query: z.object({ ...billsQuery, ...saleBillQuery, type }),
}).answers<BillWiseAnswer>();

export const getBillWisePurchases = endpoint('GET', '/api/zarvo/analytical-reports/bill-wise-purchases', {
  query: z.object({ ...billsQuery, type }),
}).answers<BillWiseAnswer>();

export const getDailySalesDetail = endpoint('GET', '/api/zarvo/analytical-reports/daily-sales-detail', {
  query: z.object({ ...billsQuery, ...saleBillQuery }),
}).answers<BillWiseAnswer>();
