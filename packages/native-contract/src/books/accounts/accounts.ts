import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import { textUpTo } from '../text-up-to';
import { type AccountAddress, addressFields } from './account-addresses';

const accountFields = z.object({
  salutation: textUpTo(40),
  legal_name: textUpTo(200).check(z.regex(/\S/, 'Enter a name.')),
  trade_name: textUpTo(200),
  /** The ledger's name, which no other account has; empty for the one built from title, name and city. */
  display_name: textUpTo(120),
  alias: textUpTo(200),
  city: textUpTo(100),
  area: textUpTo(60),
  phone: textUpTo(40),
  email: textUpTo(200),
  pan: textUpTo(40),
  account_type: z.string(),
  /** The group's name, or none. */
  account_group: textUpTo(200),
  representative: textUpTo(1000),
  /** Empty for the statement of the account's type. */
  financial_statement: textUpTo(40),
  opening_balance: z
    .number('Enter an amount.')
    .check(z.gte(0, 'Enter an amount from 0.'), z.lte(1e11, 'This amount is too large.')),
  opening_balance_type: z.enum(['debit', 'credit']),
});

export type AccountFields = z.infer<typeof accountFields>;

/** A customer, a supplier or a ledger head. */
export interface Account extends AccountFields {
  id: string;
  /** Of all postings in this year, without the opening balance. */
  total_debit: number;
  total_credit: number;
  addresses: AccountAddress[];
  default_address_id: string;
}

/** By ledger name. */
export const listAccounts = endpoint('GET', '/api/zarvo/accounts').answers<Account[]>();
export const getAccount = endpoint('GET', '/api/zarvo/accounts/:id').answers<Account>();

/** Takes the account with its first address or none, and answers its id. */
export const createAccount = endpoint('POST', '/api/zarvo/accounts', {
  body: z.extend(accountFields, { addresses: z.array(addressFields).check(z.maxLength(1)) }),
}).answers<{ data: string }>();

/**
 * Takes the record as it was read and edited; its totals are left alone, and so are its addresses, but for a phone and a
 * place that they share with it.
 */
export const updateAccount = endpoint('PUT', '/api/zarvo/accounts/:id', { body: accountFields }).answers();
