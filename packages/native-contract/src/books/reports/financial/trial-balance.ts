/*
 * Types the request for a period's trial balance and its answer, a list of entries by account.
 */
import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';

/** One account; balances are amounts with their side beside them. */
export interface TrialBalanceEntry {
  account_id: string;
  account_name: string;
  account_type: string;
  period_debit: number;
  period_credit: number;
  opening_balance: number;
  /**
   * An opening balance of 500 with true here is 500 in credit, with false 500 in debit.
   */
  opening_balance_is_credit: boolean;
  closing_balance: number;
  closing_balance_is_credit: boolean;
}

/**
 * Both options are left out or sent as exactly these words; "false" is text, so a boolean fails
 * the check.
 */
export const getTrialBalance = endpoint('GET', '/api/zarvo/financial-reports/trial-balance', {
  query: z.object({
    ...periodQuery,
    type: z.optional(z.literal('detailed')),
    group_by_type: z.optional(z.literal('false')),
  }),
}).answers<{ data: { entries: TrialBalanceEntry[] } }>();
