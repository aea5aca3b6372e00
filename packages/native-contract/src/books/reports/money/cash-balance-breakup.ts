import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';
import type { MoneyAccount, OpeningBalance } from './money-book-line';

export interface CashMovement extends OpeningBalance {
  receipts: number;
  payments: number;
  closing_balance: number;
  closing_balance_is_credit: boolean;
}

export interface CashBalanceBreakup extends MoneyAccount {
  closing_balance: number;
  closing_balance_is_credit: boolean;
  total_receipts: number;
  total_payments: number;
  days: (CashMovement & { date: string })[];
  /** Each as YYYY-MM. */
  months: (CashMovement & { month: string })[];
}

/** The days and months on which cash moved; without an account, of the first cash account by name. */
export const getCashBalanceBreakup = endpoint('GET', '/api/zarvo/financial-reports/cash-balance-breakup', {
  query: z.object({ ...periodQuery, account: z.optional(z.string()) }),
}).answers<{ data: CashBalanceBreakup }>();
