import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import type { ColumnsByDay } from '../../columns';
import { periodQuery } from '../report-query';

/** A line of goods; its price, gross and discount are before GST. */
export interface GstTransactionLine {
  line_id: string;
  invoice_id: string;
  invoice_number: string;
  date: string;
  posting_date: string;
  product: string;
  category: string;
  gstin: string;
  quantity: number;
  price: number;
  gross: number;
  discount: number;
  taxable: number;
  cgst: number;
  sgst: number;
  igst: number;
}

export const getGstTransactionDetails = endpoint('GET', '/api/zarvo/reports/gst-transaction-details', {
  query: z.object({
    ...periodQuery,
    invoice_type: z.enum(['SIN', 'PIN', 'SR', 'PR']),
    category_id: z.optional(z.string()),
    payment_mode: z.optional(z.enum(['cash', 'credit'])),
    registration: z.optional(z.enum(['registered', 'unregistered'])),
  }),
}).answers<{ data: ColumnsByDay<GstTransactionLine> }>();
