import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';
import type { UnbookedOpeningStock } from './final-accounts';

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

/** What makes opening balances agree that don't. */
export interface OpeningsMended {
  unbooked_opening_stock?: UnbookedOpeningStock | undefined;
  /** The owner's capital with which they would agree, below zero in credit; none where it would be in debit. */
  capital?: { account_id: string; account_name: string; opening_balance: number } | undefined;
}

export const getUnbalancedDocuments = endpoint('GET', '/api/zarvo/financial-reports/unbalanced-documents', {
  query: z.object(periodQuery),
}).answers<{ data: UnbalancedDocument[]; openings?: OpeningsMended | undefined }>();
