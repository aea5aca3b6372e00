import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { type OutstandingAccount, outstandingQuery } from './outstanding-account';

/** A balance by the age of what is unpaid of it; both parts together are the balance. */
export interface BookDebitsRow extends OutstandingAccount {
  /** The day of the last posting; empty when the balance was only brought forward. */
  last_date: string;
  below: number;
  above: number;
}

export const getBookDebits = endpoint('GET', '/api/zarvo/special-reports/extended?report=book-debits', {
  query: z.object({
    ...outstandingQuery,
    days: z._default(z.coerce.number().check(z.int(), z.gte(0), z.lte(999)), 90),
    balance: z._default(z.enum(['debit', 'credit']), 'debit'),
    /** All parties, or the accounts of the group "Trade Debtors". */
    group_by: z._default(z.enum(['type', 'account-group']), 'type'),
    view: z.optional(z.literal('detail')),
  }),
}).answers<{ data: { rows: BookDebitsRow[] } }>();
