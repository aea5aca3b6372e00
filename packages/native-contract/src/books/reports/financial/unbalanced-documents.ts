import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';

/** A document that makes the trial balance disagree, or the opening balances together, which have no id. */
export interface UnbalancedDocument {
  date: string;
  /** The code of the bill, note or voucher; "OB" for the opening balances. */
  voucher_type: string;
  reference: string;
  invoice_id: string;
  /** Of a voucher's first row. */
  voucher_entry_id: string;
  debit: number;
  credit: number;
  /** Above zero when the debits are more. */
  difference: number;
  /** How many of its rows post to an account that isn't there. */
  missing_accounts: number;
}

export const getUnbalancedDocuments = endpoint('GET', '/api/zarvo/financial-reports/unbalanced-documents', {
  query: z.object(periodQuery),
}).answers<{ data: UnbalancedDocument[] }>();
