import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';

/** The filters of sales: by the bill's own mode of payment, and by whether the customer has a GSTIN. */
export const saleBillQuery = {
  payment_mode: z.optional(z.enum(['cash', 'credit'])),
  registration: z.optional(z.enum(['registered', 'unregistered'])),
};

export const billLineKinds = ['sales', 'purchases', 'sales-returns', 'purchase-returns'] as const;

export type BillLineKind = (typeof billLineKinds)[number];

/** The sale that a returned line names. */
export interface ReturnedSale {
  bill: string;
  date: string;
  qty: number;
  price: number | null;
  amount: number;
}

/**
 * An item's line on a bill, or goods that came or went and aren't billed yet. Amounts are with GST; null is what
 * nobody knows, such as the cost of such goods.
 */
export interface BillLine {
  id: string;
  /** Empty for goods without a bill. */
  bill_id: string;
  date: string;
  bill: string;
  /** The shop's own number, on bills that bear the party's. */
  ref: string;
  party_id: string;
  party: string;
  place: string;
  item_id: string;
  batch: string;
  receipt: boolean;
  /** 0 on a line that was billed as an amount. */
  qty: number;
  /** The amount for one unit. */
  rate: number | null;
  /** Before discounts on sales, as agreed on purchases. */
  price: number | null;
  amount: number | null;
  /** The quantity at `price`. */
  value: number | null;
  sale: ReturnedSale | null;
}

export const getBillLines = endpoint('GET', '/api/zarvo/stock-reports/bill-lines', {
  query: z.object({
    ...periodQuery,
    ...saleBillQuery,
    kind: z.enum(billLineKinds),
    /** The account that the bills are with. */
    party: z.optional(z.string()),
    /** Sales returns by accounts of this kind alone, each beside its sale. */
    match: z.optional(z.enum(['Dealer', 'Farmer'])),
  }),
}).answers<{ data: BillLine[] }>();
