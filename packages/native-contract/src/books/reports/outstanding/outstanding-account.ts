import * as z from 'zod/mini';
import { flag, periodQuery } from '../report-query';

/** An account in the statements of what is outstanding. Amounts in rupees; balances are above zero in debit. */
export interface OutstandingAccount {
  account_id: string;
  account_name: string;
  phone: string;
  account_type: string;
  account_group: string;
  /** Under which the account is listed; empty without one. */
  group_name: string;
  opening: number;
  closing: number;
}

/** What all of these statements are asked with. */
export const outstandingQuery = {
  ...periodQuery,
  kind: z.optional(z.literal('all')),
  /** Also accounts without opening and movement. */
  include_zero: flag,
};

export const partyGrouping = z._default(z.enum(['area', 'representative']), 'area');

export type PartyGrouping = z.output<typeof partyGrouping>;
