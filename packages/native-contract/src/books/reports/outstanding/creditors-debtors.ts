import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { flag } from '../report-query';

export interface CreditorDebtorRow {
  account_id: string;
  account_name: string;
  mobile: string;
  account_type: string;
  account_group: string;
  debit_balance: number;
  credit_balance: number;
}

/** Every party, and every lender without security, who may be none. */
export const getCreditorsDebtors = endpoint('GET', '/api/zarvo/special-reports/creditors-debtors-statement', {
  query: z.object({
    as_on_date: z.iso.date(),
    /** Both sides. */
    type: z.optional(z.literal('B')),
    include_zero: flag,
  }),
}).answers<{ data: CreditorDebtorRow[] }>();
