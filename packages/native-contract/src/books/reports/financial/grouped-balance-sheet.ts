import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { asOnQuery, type FinalAccountsEntry, type StockNotes } from './final-accounts';

export interface GroupedBalanceSheetEntry extends Omit<FinalAccountsEntry, 'kind'> {
  kind: FinalAccountsEntry['kind'] | 'group';
  /** The account group; an account without one stands under its type's name. */
  group_name: string;
  /** The group's schedule; "0" for none. */
  schedule: string;
}

/** One balance sheet three times over, with equal totals. */
export interface GroupedBalanceSheet extends StockNotes {
  /** By account type. */
  account_entries: GroupedBalanceSheetEntry[];
  /** A line for each account group. */
  group_entries: GroupedBalanceSheetEntry[];
  /** Every account, by account group. */
  schedule_entries: GroupedBalanceSheetEntry[];
  closing_stock: number;
  /** How its closing stock counts, as the books do. */
  tax_mode: 'inclusive' | 'exclusive';
}

export const getGroupedBalanceSheet = endpoint('GET', '/api/zarvo/financial-reports/balance-sheet-grouped', {
  query: z.object(asOnQuery),
}).answers<{ data: GroupedBalanceSheet }>();
