import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import type { ColumnsByDay } from '../../columns';
import { periodQuery } from '../report-query';

export interface JournalBookRow {
  date: string;
  voucher_number: string;
  account_name: string;
  account_id: string;
  narration: string;
  subaccount_name: string;
  credit: number;
  debit: number;
  voucher_id: string;
}

/** Every row of the journals and financial notes; what bills post isn't among them. */
export const getJournalBook = endpoint('GET', '/api/zarvo/financial-reports/journal-book', {
  query: z.object({ ...periodQuery, class: z.optional(z.literal('journals')) }),
}).answers<{ data: { rows: ColumnsByDay<JournalBookRow> } }>();
