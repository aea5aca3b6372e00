import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { flag, periodQuery } from '../report-query';

/** What one customer owes; balances are above zero in debit. */
export interface RepresentativeOutstandingRow {
  account_id: string;
  account_name: string;
  trade_name: string;
  phone: string;
  account_type: string;
  account_group: string;
  /** The representative. */
  group_name: string;
  area: string;
  opening: number;
  debits: number;
  credits: number;
  closing: number;
}

export const getRepresentativeOutstanding = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=outstanding-representative',
  {
    query: z.object({
      ...periodQuery,
      kind: z.optional(z.literal('all')),
      /** Also customers without opening and movement. */
      include_zero: flag,
    }),
  },
).answers<{ data: { rows: RepresentativeOutstandingRow[] } }>();
