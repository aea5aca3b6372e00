import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';
import type { BalancedEntry, LedgerTotals } from './ledger-entry';

interface PartLedgerEntry extends BalancedEntry {
  invoice_no: string;
}

/** A ledger that tells a part of the postings, or sums of them. */
export interface PartLedger extends LedgerTotals {
  entries: PartLedgerEntry[];
}

/** What of an account's postings belongs to one item category; it has no opening. */
export const getCategoryLedger = endpoint('GET', '/api/zarvo/financial-reports/category-wise-ledger', {
  query: z.object({ ...periodQuery, account: z.string(), category: z.string() }),
}).answers<{ data: PartLedger }>();

/** An account day by day. */
export const getSalesLedger = endpoint('GET', '/api/zarvo/financial-reports/sales-ledger', {
  query: z.object({ ...periodQuery, account: z.string() }),
}).answers<{ data: PartLedger }>();
