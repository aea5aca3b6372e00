import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';

const monthQuery = {
  month: z.string().check(z.regex(/^(0[1-9]|1[0-2])$/)),
  year: z.string().check(z.regex(/^\d{4}$/)),
  exclude_irn_generated_invoices: z.optional(z.literal('false')),
};

/** A month's return as the file that the GST portal takes. */
export const downloadGstr1 = endpoint('GET', '/api/zarvo/reports/gstr-1', {
  query: z.object({ ...monthQuery, download: z.optional(z.enum(['true', 'false'])) }),
}).answers();

/** The same as the workbook of the portal's offline tool. */
export const downloadGstr1Workbook = endpoint('GET', '/api/zarvo/reports/gstr-1/excel/download', {
  query: z.object(monthQuery),
}).answers();
