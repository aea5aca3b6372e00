/*
 * Declares the calls that list, create, change and delete accounts kept across several books;
 * create and change share one body schema, from which the listed members take their type too.
 */
import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';

const member = z.object({
  database_id: z.string(),
  /** Empty as long as the account isn't there yet. */
  account_id: z.string(),
  not_created: z.boolean(),
});

/**
 * Has no id: a change names its account in the path, and a new account has none to send.
 */
const accountFields = z.object({ name: z.string(), members: z.array(member) });

export type ConsolidatedMember = z.infer<typeof member>;

/** One account as several books have it. */
export interface ConsolidatedAccount {
  id: string;
  name: string;
  members: ConsolidatedMember[];
}

export const listConsolidatedAccounts = endpoint('GET', '/api/zarvo/consolidated-accounts').answers<{
  data: ConsolidatedAccount[];
}>();

export const createConsolidatedAccount = endpoint('POST', '/api/zarvo/consolidated-accounts', {
  body: accountFields,
}).answers<{ data: string }>();

export const updateConsolidatedAccount = endpoint('PUT', '/api/zarvo/consolidated-accounts/:id', {
  body: accountFields,
}).answers();

export const deleteConsolidatedAccount = endpoint('DELETE', '/api/zarvo/consolidated-accounts/:id').answers();
