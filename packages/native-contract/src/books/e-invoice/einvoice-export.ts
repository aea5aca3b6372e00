import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import { periodQuery } from '../reports/report-query';

/** A line of a sale to a party with a GSTIN. */
export interface EinvoiceExportRow {
  invoice_id: string;
  line_number: number;
  invoice_number: string;
  date: string;
  buyer: string;
  gstin: string;
  /** Empty while neither the bill nor the party's account has one, as the place of supply. */
  pincode: string;
  state_name: string;
  product: string;
  hsn: string;
  gst_rate: number;
  taxable: number;
  net: number;
  /** That of the whole bill. */
  invoice_net: number;
}

/** The government's sheet for many bills at once: its headings, and the lines under them. */
export interface EinvoiceWorksheet {
  worksheet_columns: string[];
  worksheet_rows: Record<string, string | number>[];
}

export const getEinvoiceExport = endpoint('GET', '/api/zarvo/reports/gst-einvoice-export', {
  query: z.object({ ...periodQuery, status: z._default(z.literal('all'), 'all') }),
}).answers<{ data: { rows: EinvoiceExportRow[] } }>();

export const getEinvoiceWorksheet = endpoint('GET', '/api/zarvo/reports/gst-einvoice-export/worksheet', {
  query: z.object(periodQuery),
}).answers<{ data: EinvoiceWorksheet }>();
