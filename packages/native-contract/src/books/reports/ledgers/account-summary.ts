import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';

/** A document on the account; a bill has a line for each of its items, under the same `ledger_id`. */
export interface AccountSummaryEntry {
  ledger_id: string;
  /** From 1. */
  line: number;
  date: string;
  voucher_type: string;
  voucher_reference: string;
  item_name: string;
  narration: string;
  units: number;
  unit_price: number;
  gross_total: number;
  /** Of the whole document, on every line of it. */
  amount: number;
  is_credit: boolean;
  invoice_id: string;
  cash_book_id: string;
}

/** A part of what an account's balance is made of. */
export interface PositionSection {
  id: string;
  desc: string;
  debit: number;
  credit: number;
}

/** What a section is made of; its amount stands on the section's side, and below zero on the other. */
export interface PositionDetail {
  id: string;
  section: string;
  date: string;
  reference: string;
  item_name: string;
  quantity: number;
  amount: number;
  invoice_id: string;
}

export interface PendingCheque {
  date: string;
  cheque_number: string;
  voucher_number: string;
  narration: string;
  amount: number;
}

export interface AccountPosition {
  /** They add up to the closing balance. */
  rows: PositionSection[];
  details: PositionDetail[];
  pending_cheques: PendingCheque[];
  closing_balance: number;
  closing_balance_is_credit: boolean;
  /** Why last year's agreed prices are missing; empty where none are. */
  notice: string;
}

export interface AccountSummary {
  /** In paise. */
  summary: { opening_balance: number; opening_balance_is_credit: boolean };
  ledger: AccountSummaryEntry[];
  position: AccountPosition;
}

export const getAccountSummary = endpoint('GET', '/api/zarvo/special-reports/account-summary', {
  query: z.object({ ...periodQuery, account: z.string() }),
}).answers<{ data: AccountSummary }>();
