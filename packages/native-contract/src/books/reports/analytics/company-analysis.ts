import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery, taxMode } from '../report-query';

/** What passed between the shop and one party in one company's goods; the stock stands on rows of its own. */
export interface CompanyAnalysisRow {
  id: string;
  party_id: string;
  party_name: string;
  opening_stock: number;
  purchase_amount: number;
  purchase_returns: number;
  credit_notes_received: number;
  debit_notes_received: number;
  sales_amount: number;
  return_amount: number;
  debit_notes_issued: number;
  credit_notes_issued: number;
  closing_stock: number;
}

export const getCompanyAnalysis = endpoint('GET', '/api/zarvo/analytical-reports/company-analysis', {
  query: z.object({
    ...periodQuery,
    /** The name of an item company. */
    manufacturer: z._default(z.string(), ''),
    tax_basis: taxMode,
  }),
}).answers<{
  data: {
    rows: CompanyAnalysisRow[];
    /** What the reader has to know of the figures. */
    notices: string[];
  };
}>();
