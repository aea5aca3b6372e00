import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import type { ColumnsByDay } from '../../columns';
import { periodQuery } from '../report-query';
import type { MoneyAccount, MoneyBookLine } from './money-book-line';

export interface CashBookEntry extends MoneyBookLine {
  cheque_number: string;
  cheque_date: string;
  receipt: number;
  payment: number;
}

export interface CashBook extends MoneyAccount {
  /** Its closing less that of the ledger: anything but 0 is a fault of the books. */
  reconciliation_difference: number;
  entries: ColumnsByDay<CashBookEntry>;
}

/** What every document that moves a cash account has on its other side; without an account, of the first by name. */
export const getCashBook = endpoint('GET', '/api/zarvo/financial-reports/cash-book', {
  query: z.object({ ...periodQuery, account: z.optional(z.string()) }),
}).answers<{ data: CashBook }>();
