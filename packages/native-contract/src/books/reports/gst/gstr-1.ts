import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';

const monthQuery = {
  month: z.string().check(z.regex(/^(0[1-9]|1[0-2])$/)),
  year: z.string().check(z.regex(/^\d{4}$/)),
  exclude_irn_generated_invoices: z.optional(z.literal('false')),
};

interface FiledDocument {
  invoice_id: string;
  number: string;
  date: string;
  party: string;
  gstin: string;
  /** As the portal takes them: above zero on a note that lowers the return, too. */
  value: number;
  taxable: number;
  tax: number;
}

/** What whoever files a month has to know beside its file, and the documents that it is about. */
export interface FilingRemark {
  text: string;
  documents: FiledDocument[];
}

export const getFilingRemarks = endpoint('GET', '/api/zarvo/reports/gstr-1/remarks', {
  query: z.object(monthQuery),
}).answers<{ data: FilingRemark[] }>();

/** A month's return as the file that the GST portal takes. */
export const downloadGstr1 = endpoint('GET', '/api/zarvo/reports/gstr-1', {
  query: z.object({ ...monthQuery, download: z.optional(z.enum(['true', 'false'])) }),
}).answers();

/** The same as the workbook of the portal's offline tool. */
export const downloadGstr1Workbook = endpoint('GET', '/api/zarvo/reports/gstr-1/excel/download', {
  query: z.object(monthQuery),
}).answers();
