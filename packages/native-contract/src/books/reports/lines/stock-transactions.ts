import type { Thousandths } from '@zarvo/values/thousandths';
import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import type { Columns } from '../../columns';
import { periodQuery } from '../report-query';
import { saleBillQuery } from './bill-lines';
import type { BillTable } from './bill-table';

/** A line of a bill, or a bill. What a report neither shows nor searches isn't sent, and reads as empty or 0. */
export interface StockTransactionRow {
  invoice_id: string;
  date: string;
  /** The one on the bill; the books may take it on another day. */
  invoice_date?: string;
  reference: string;
  party_id?: string;
  party_name: string;
  area?: string;
  gstin?: string;
  item_id?: string;
  item_name?: string;
  company_name?: string;
  batch_number?: string;
  quantity?: number;
  price?: number;
  /** With GST. */
  amount?: number;
  /** The master's price, 0 without one, and by how many percent the bill's differs from it. */
  stock_price?: number;
  difference_percent?: number;
}

/** The item lines of bills by date. */
export type DailyTrade = BillTable<
  {
    invoice_id: string;
    date: string;
    reference: string;
    party_id: string;
    party_name: string;
    /** Whatever isn't on credit stands with cash. */
    payment_mode: 'cash' | 'credit';
    /** The name of the bill book where bills stand by it, else empty. */
    book: string;
  },
  {
    item_id: string;
    batch_number: string;
    units: Thousandths;
    /** Of sales alone: with GST, and its parts. */
    paise?: number;
    taxable_paise?: number;
    gst_paise?: number;
    /** Of all others. */
    manufactured?: string;
    expiry?: string;
  }
>;

interface StockTransactions {
  data: { rows: StockTransactionRow[]; notes: string[] };
}

const query = {
  ...periodQuery,
  ...saleBillQuery,
  category: z.optional(z.string()),
  /** Its name. */
  company: z.optional(z.string()),
};

const address = '/api/zarvo/stock-reports/extended';

/** Who bought the batches of an item that were sold in the period. */
export const getBatchSales = endpoint('GET', `${address}?variant=batch_sales`, {
  query: z.object({ ...query, item: z.string() }),
}).answers<StockTransactions>();

export interface DealerBill {
  invoice_id: string;
  date: string;
  invoice_date: string;
  reference: string;
  party_id: string;
  party_name: string;
  /** The party's place, as billed. */
  area: string;
  gstin: string;
  /** The bill's total. */
  amount: number;
}

export const getDealerBills = endpoint('GET', `${address}?variant=dealer`, {
  query: z.object({ ...query, invoice_type: z.enum(['SIN', 'PIN']) }),
}).answers<{ data: Columns<DealerBill> }>();

/** Lines whose price is more than a tenth off the master's, and those of items without a price. */
export const getRateVerification = endpoint('GET', `${address}?variant=rate_verification`, {
  query: z.object({ ...query, invoice_type: z.enum(['SIN', 'PIN']) }),
}).answers<StockTransactions>();

export const getDailyTrade = endpoint('GET', `${address}?variant=daily_trade`, {
  query: z.object({
    ...query,
    invoice_type: z.enum(['SIN', 'PIN', 'SR', 'PR']),
    /** By bill book within a day, with its name before the bill's number. */
    format: z._default(z.enum(['standard', 'specialist']), 'standard'),
  }),
}).answers<{ data: DailyTrade }>();
