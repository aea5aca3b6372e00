import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { flag, periodQuery } from '../report-query';

/** A customer or supplier over a period. All amounts in paise. */
export interface PartyOutstandingRow {
  account_id: string;
  account_name: string;
  mobile: string;
  account_type: string;
  /** The party's area, or its city where it has none. */
  city: string;
  opening_balance: number;
  opening_balance_is_credit: boolean;
  total_debits: number;
  total_credits: number;
  closing_balance: number;
  closing_balance_is_credit: boolean;
}

export const getPartyOutstanding = endpoint(
  'GET',
  '/api/zarvo/special-reports/customer-outstanding-statement',
  {
    query: z.object({
      ...periodQuery,
      party: z._default(z.enum(['customer', 'supplier']), 'customer'),
      include_zero: flag,
    }),
  },
).answers<{ data: PartyOutstandingRow[] }>();
