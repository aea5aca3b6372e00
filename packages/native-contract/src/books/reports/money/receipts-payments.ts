import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';

export interface CashOfAccount {
  account_id: string;
  account_name: string;
  amount: number;
}

/** The cash that each customer, farmer and supplier paid, or was paid. */
export const getReceiptsPayments = endpoint('GET', '/api/zarvo/financial-reports/receipts-payments', {
  query: z.object({ ...periodQuery, direction: z.enum(['receipt', 'payment']) }),
}).answers<{ data: { cash_account_name: string; entries: CashOfAccount[] } }>();
