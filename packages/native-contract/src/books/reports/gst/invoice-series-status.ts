import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';

/** Numbers one after the other that a series gave to documents of a period; it may have several such ranges. */
export interface InvoiceSeriesEntry {
  document_series_id: string;
  series: string;
  /** The bill book. */
  description: string;
  min_series_number: number;
  max_series_number: number;
  span: number;
  /** Of them those whose documents were deleted. */
  missing_count: number;
  /** The documents that are left. */
  used_count: number;
}

export const getInvoiceSeriesStatus = endpoint('GET', '/api/zarvo/financial-reports/invoice-series-status', {
  query: z.object({ ...periodQuery, scope: z.optional(z.literal('gst')) }),
}).answers<{ data: { entries: InvoiceSeriesEntry[] } }>();
