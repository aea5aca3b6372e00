import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery, textList } from '../report-query';

/** A posting of a statement, with the balance after it. */
export interface StatementRow {
  id: string;
  date: string;
  /** The code of the document. */
  voucher_type: string;
  /** The shop's own series and number. */
  book_reference: string;
  /** The party's own number where it has one. */
  document_reference: string;
  particulars: string;
  narration: string;
  debit: number;
  credit: number;
  balance: number;
  balance_is_credit: boolean;
  /** Of several books: the label of those that it stands in. */
  company: string;
}

/** What a statement comes to; debit and credit are those of the postings. */
export interface StatementTotals {
  account: { id: string; name: string };
  debit: number;
  credit: number;
  closing: number;
  closing_is_credit: boolean;
}

export interface InterestRow extends StatementRow {
  /** For how many days its amount or the balance after it is charged. */
  days: number;
  interest: number;
  interest_is_credit: boolean;
  /** The balance brought forward to the first day, as a row of its own. */
  opening: boolean;
  /** The bill behind it, or else the posting of its voucher. */
  invoice_id: string;
  journal_entry_id: string;
}

/** All rows together, and the closing balance with it. */
export interface InterestTotals {
  interest: number;
  interest_is_credit: boolean;
  total: number;
  total_is_credit: boolean;
}

export interface InterestAccount extends InterestTotals {
  ledger: StatementTotals;
  rows: InterestRow[];
}

export interface InterestReport {
  interest: number;
  interest_is_credit: boolean;
  interest_debit: number;
  interest_credit: number;
  accounts: InterestAccount[];
}

export const interestRate = z.coerce.number().check(z.gte(0), z.lte(99.99));
export const interestSide = z._default(z.enum(['debit', 'credit', 'both']), 'both');
const basis = z.coerce.number().check(z.int(), z.gte(1), z.lte(999));

/** Interest on what accounts owe or are owed; it is never posted. */
export const getInterestReport = endpoint('GET', '/api/zarvo/financial-reports/interest-report', {
  query: z.object({
    ...periodQuery,
    /** Running balances of one account, its postings one by one, or the balances of many accounts. */
    method: z.enum(['single', 'bill-wise', 'multiple']),
    debit_rate: interestRate,
    debit_basis: basis,
    /** The one account, and what counts for it alone. */
    account: z._default(z.string(), ''),
    side: interestSide,
    credit_rate: z._default(interestRate, 0),
    credit_basis: z._default(basis, 360),
    credit_days: z._default(z.coerce.number().check(z.int(), z.gte(0), z.lte(999)), 0),
    /** Of many: those chosen, else those of one type, else all. */
    accounts: textList,
    account_type: z._default(z.string(), ''),
  }),
}).answers<{ data: InterestReport }>();
