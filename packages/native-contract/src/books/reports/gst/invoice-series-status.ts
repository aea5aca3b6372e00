import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';

/** The numbers that a series gave to documents of a period. */
export interface InvoiceSeriesEntry {
  document_series_id: string;
  series: string;
  /** The bill book. */
  description: string;
  min_series_number: number;
  max_series_number: number;
  /** All numbers from the first to the last. */
  span: number;
  /** Those of them that no document bears, of whichever period. */
  missing_count: number;
  /** The documents of the period. */
  used_count: number;
}

export const getInvoiceSeriesStatus = endpoint('GET', '/api/zarvo/financial-reports/invoice-series-status', {
  query: z.object({ ...periodQuery, scope: z.optional(z.literal('gst')) }),
}).answers<{ data: { entries: InvoiceSeriesEntry[] } }>();
