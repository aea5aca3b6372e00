/*
 * Describes a request for outstanding balances by category, whose rows add debits and credits to
 * the shared account fields.
 */
import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { type OutstandingAccount, outstandingQuery, partyGrouping } from './outstanding-account';

export interface CategoryOutstandingRow extends OutstandingAccount {
  debits: number;
  credits: number;
}

/**
 * `category` stays one plain string here: the ids are neither split nor checked, unlike a
 * `textList`, which travels as JSON.
 */
export const getCategoryOutstanding = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=outstanding-category',
  {
    query: z.object({
      ...outstandingQuery,
      group_by: partyGrouping,
      /** Ids joined by commas; all when it is left out. */
      category: z._default(z.string(), ''),
    }),
  },
).answers<{ data: { rows: CategoryOutstandingRow[] } }>();
