import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';

/** An item's line on a purchase or its return, with its share of the bill's charges. */
export interface PurchaseDiscountRow {
  id: string;
  kind: 'PIN' | 'PR';
  /** Empty for a supplier without an account. */
  supplier_id: string;
  supplier: string;
  product_id: string;
  product: string;
  date: string;
  invoice_number: string;
  invoice_id: string;
  batch: string;
  expiry: string;
  /** What the item is converted into; empty for what is counted. */
  converted_unit: 'litre' | 'kg' | '';
  quantity: number;
  converted_quantity: number;
  /** For a unit before GST and discounts. */
  price: number;
  gross: number;
  discount: number;
  cgst: number;
  sgst: number;
  igst: number;
  additions: number;
  deductions: number;
  /** All that the line cost, and a unit of it. */
  net: number;
  net_rate: number;
}

/** What a bill without goods of value charges. */
export interface UnallocatedCharge {
  kind: 'PIN' | 'PR';
  invoice_id: string;
  amount: number;
}

export const getPurchaseDiscounts = endpoint(
  'GET',
  '/api/zarvo/analytical-reports/purchase-discount-analysis',
  {
    query: z.object({
      ...periodQuery,
      view: z.optional(z.literal('detail')),
      type: z.optional(z.literal('all')),
    }),
  },
).answers<{ data: { rows: PurchaseDiscountRow[]; unallocated_charges: UnallocatedCharge[] } }>();
