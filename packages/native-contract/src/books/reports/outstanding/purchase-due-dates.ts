import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery, textList } from '../report-query';

export interface PurchaseDueDateRow {
  invoice_id: string;
  /** On which the bill was received. */
  date: string;
  invoice_date: string;
  due_date: string;
  /** The supplier's. */
  invoice_number: string;
  /** The shop's own series and number. */
  book_reference: string;
  account_name: string;
  /** From the day of its receipt until it is due. */
  credit_days: number;
  amount: number;
}

export const getPurchaseDueDates = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=purchase-due-dates',
  {
    query: z.object({
      ...periodQuery,
      /** The bills that one supplier's account received in the period, or those that fall due in it. */
      view: z.enum(['detail', 'due-date']),
      /** The one supplier, for `detail`. */
      accounts: textList,
    }),
  },
).answers<{ data: { rows: PurchaseDueDateRow[] } }>();
