import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';
import type { BalancedEntry, LedgerTotals } from './ledger-entry';

export interface MultiLedgerEntry extends BalancedEntry {
  account_id: string;
  /** The shop's own series and number. */
  voucher_number: string;
}

export interface MultiLedger {
  /** Ledger by ledger. */
  entries: MultiLedgerEntry[];
  /** By name; accounts without any figure, too. */
  accounts: LedgerTotals[];
}

export const getMultiLedger = endpoint('GET', '/api/zarvo/financial-reports/multi-ledger', {
  query: z.object({
    ...periodQuery,
    /** Ids joined by commas, hundreds of them if need be. */
    accounts: z.string(),
    order_mode: z.optional(z.literal('alphabetical')),
  }),
}).answers<{ data: MultiLedger }>();
