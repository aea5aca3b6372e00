import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';
import type { MoneyAccount } from './money-book-line';

export interface BankBookEntry {
  date: string;
  voucher_number: string;
  voucher_type: string;
  /** The account on the other side; of several the first and how many more. */
  particulars: string;
  narration: string;
  cheque_number: string;
  cheque_date: string;
  deposit: number;
  withdrawal: number;
  voucher_id: string;
  invoice_id: string;
}

export interface BankBook extends MoneyAccount {
  entries: BankBookEntry[];
}

/** What a bank account moved by, document by document. */
export const getBankBook = endpoint('GET', '/api/zarvo/financial-reports/bank-book', {
  query: z.object({ ...periodQuery, account: z.optional(z.string()) }),
}).answers<{ data: BankBook }>();
