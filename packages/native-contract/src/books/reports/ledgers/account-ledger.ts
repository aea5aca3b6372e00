import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { flag, periodQuery } from '../report-query';
import type { LedgerEntry } from './ledger-entry';

/** A posting, or one of the type `OB` or `CB`, which bear the opening and the closing balance alone. */
export interface AccountLedgerEntry extends LedgerEntry {
  id: string;
  /** The shop's own series and number. */
  book_reference: string;
  amount: number;
  is_credit: boolean;
  /** The balance after it. */
  running_total: number;
  running_balance_is_credit: boolean;
  /** The side of the closing balance. */
  account_balance_is_credit: boolean;
}

/** The opening, every posting in order, the closing. */
export const getAccountLedger = endpoint('GET', '/api/zarvo/reports/ledger', {
  query: z.object({ ...periodQuery, account: z.string(), include_zero_entries: flag }),
}).answers<{ data: AccountLedgerEntry[] }>();
