import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { saleBillQuery } from '../lines/bill-lines';
import { periodQuery } from '../report-query';

/** A sale on credit with a company's goods, or a return of them: these goods with GST, and the bill's charges. */
export interface CompanyTurnoverRow {
  id: string;
  kind: 'SIN' | 'SR';
  party_id: string;
  party_name: string;
  place: string;
  invoice_number: string;
  book_reference: string;
  invoice_id: string;
  date: string;
  sales_amount: number;
  return_amount: number;
}

export const getCompanyTurnover = endpoint('GET', '/api/zarvo/analytical-reports/company-turnover', {
  query: z.object({
    ...periodQuery,
    /** The name of an item company. */
    manufacturer: z._default(z.string(), ''),
    view: z.optional(z.literal('detail')),
    registration: saleBillQuery.registration,
  }),
}).answers<{ data: { rows: CompanyTurnoverRow[] } }>();
