import * as z from 'zod/mini';
import { endpoint, LIST_BYTES } from '../../endpoint';
import { textUpTo } from '../text-up-to';

const accountGroup = z.object({
  name: textUpTo(200).check(z.trim(), z.minLength(1, 'Enter a group name.')),
  /** `asset`, `liability`, `income`, `expense`, or none. */
  classification: textUpTo(40),
  /** The schedule of the financial statements that shows the group; 0 for none. */
  schedule_number: z
    .int('Enter a whole number.')
    .check(z.gte(0, 'Enter a number from 0 to 99.'), z.lte(99, 'Enter a number from 0 to 99.')),
});

export type AccountGroupFields = z.infer<typeof accountGroup>;

export interface AccountGroup extends AccountGroupFields {
  id: string;
}

export const listAccountGroups = endpoint('GET', '/api/zarvo/account-groups').answers<{
  data: AccountGroup[];
}>();
export const createAccountGroup = endpoint('POST', '/api/zarvo/account-groups', {
  body: accountGroup,
}).answers<{ data: string }>();
/** A new name goes to the group's accounts, too. */
export const updateAccountGroup = endpoint('PUT', '/api/zarvo/account-groups/:id', {
  body: accountGroup,
}).answers();
/** Refused while an account is in the group. */
export const removeAccountGroup = endpoint('DELETE', '/api/zarvo/account-groups/:id').answers();

const groupedAccount = z.object({
  id: z.string(),
  account_group: textUpTo(200),
  representative: textUpTo(1000),
  /** Empty for the account's city. */
  area: textUpTo(60),
});
export type GroupedAccount = z.infer<typeof groupedAccount>;

/** Takes the changed accounts only, and saves all of them or none. */
export const saveAccountGrouping = endpoint('PUT', '/api/zarvo/account-grouping', {
  body: z.object({ accounts: z.array(groupedAccount) }),
  maxBodyBytes: LIST_BYTES,
}).answers();
