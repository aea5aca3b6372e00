import type { Thousandths } from '@zarvo/values/thousandths';
import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import type { BillTable } from '../lines/bill-table';
import { periodQuery } from '../report-query';

interface DetailedBill {
  invoice_id: string;
  invoice_number: string;
  date: string;
  posting_date: string;
  gstin: string;
}

/** A line of goods. Its price and its figures are before GST, and these are in paise. */
interface DetailedLine {
  line_id: string;
  product: string;
  category: string;
  units: Thousandths;
  /** In rupees for a unit. */
  price: number;
  discount: number;
  /** After the discount. */
  taxable: number;
  cgst: number;
  sgst: number;
  igst: number;
}

export type GstTransactionDetails = BillTable<DetailedBill, DetailedLine>;

export const getGstTransactionDetails = endpoint('GET', '/api/zarvo/reports/gst-transaction-details', {
  query: z.object({
    ...periodQuery,
    invoice_type: z.enum(['SIN', 'PIN', 'SR', 'PR']),
    category_id: z.optional(z.string()),
    payment_mode: z.optional(z.enum(['cash', 'credit'])),
    registration: z.optional(z.enum(['registered', 'unregistered'])),
  }),
}).answers<{ data: GstTransactionDetails }>();
