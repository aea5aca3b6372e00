import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';

/** What one bill line or stock entry did to an item, each from where the last one left it. */
export interface StockLedgerEntry {
  date: string;
  /** The party, or what the entry is. */
  particulars: string;
  /** Of the bill, else of the delivery note; empty for the sales of a whole day. */
  invoice_number: string;
  /** Empty without a bill, and for the sales of a whole day. */
  invoice_id: string;
  batch_number: string;
  manufactured: string;
  expiry: string;
  opening_stock: number;
  purchase_quantity: number;
  sale_return_quantity: number;
  sale_quantity: number;
  purchase_return_quantity: number;
  /** Below zero for stock that was added. */
  leakage: number;
  /** The opening with what this entry brought. */
  total: number;
  closing_stock: number;
}

export interface StockLedgerMeta {
  opening_stock: number;
  closing_stock: number;
}

export const getStockLedger = endpoint('GET', '/api/zarvo/stock-reports/ledger', {
  query: z.object({
    ...periodQuery,
    item: z.string(),
    /** A summary has the sales of each day in one row. */
    report_type: z._default(z.enum(['bill_wise', 'summary']), 'bill_wise'),
  }),
}).answers<{ data: StockLedgerEntry[]; meta: StockLedgerMeta }>();
