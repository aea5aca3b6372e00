import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import type { AccountFields } from './accounts';

// An account that was entered twice is merged into the one that is kept.

/** Amounts are above zero in debit. */
export interface MergedAccount {
  id: string;
  name: string;
  /** The type's name. */
  type: string;
  opening: number;
  balance: number;
}

/** What is known of an account, without its names and figures. */
export type MergedDetails = Partial<
  Pick<
    AccountFields,
    'trade_name' | 'city' | 'area' | 'phone' | 'email' | 'pan' | 'account_group' | 'representative'
  >
>;

export interface AccountMergePreview {
  remove: MergedAccount;
  keep: MergedAccount;
  opening_after: number;
  balance_after: number;
  /** What the kept account lacks and gets from the removed one. */
  taken: MergedDetails;
  /** How many records of each kind move. */
  postings: number;
  bills: number;
  vouchers: number;
  cheques: number;
  stock_entries: number;
  addresses: number;
  /** Addresses that the kept account has already. */
  same_addresses: number;
  subaccounts: number;
  /** Bill books, charges and GST accounts. */
  setup: number;
  drafts: number;
}

const pair = z.object({ remove: z.string(), keep: z.string() });

/** Refuses what the merge would refuse. */
export const previewAccountMerge = endpoint('GET', '/api/zarvo/account-merge', { query: pair }).answers<{
  data: AccountMergePreview;
}>();
export const mergeAccounts = endpoint('POST', '/api/zarvo/account-merge', { body: pair }).answers();
