import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery, textList } from '../report-query';
import { interestRate } from './interest-report';

/** A party with a balance; figures are above zero in debit. */
export interface OutstandingInterestRow {
  account_id: string;
  account_name: string;
  legal_name: string;
  account_type: string;
  /** The party's area; empty for none. */
  group_name: string;
  phone: string;
  opening: number;
  debits: number;
  credits: number;
  closing: number;
  interest: number;
  /** The closing balance with the interest. */
  total: number;
}

export const getOutstandingInterest = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=outstanding-interest',
  {
    query: z.object({
      ...periodQuery,
      /** `mixed` parties are customers and suppliers at once. */
      kind: z._default(z.enum(['all', 'farmer', 'customer', 'mixed']), 'all'),
      rate: interestRate,
      days_basis: z.coerce.number().check(z.gte(1), z.lte(9999)),
      /** Areas; empty for all. */
      groups: textList,
    }),
  },
).answers<{ data: { rows: OutstandingInterestRow[] } }>();
