import { endpoint } from '../endpoint';

export interface AccountAddress {
  id: string;
  account: string;
  address_1: string;
  address_2: string;
  place: string;
  mandal: string;
  district: string;
  state: string;
  /** The two digits that a GSTIN begins with. */
  state_code: string;
  pincode: string;
  phone: string;
  alternate_phone: string;
  contact_person: string;
  default_transport: string;
  email: string;
  gstin: string;
  aadhaar: string;
  pan: string;
  /** Numbers by the name of the licence. */
  licenses: Record<string, string>;
}

/** A customer, a supplier or a ledger head. */
export interface Account {
  id: string;
  salutation: string;
  legal_name: string;
  trade_name: string;
  /** The ledger's name, which no other account has. */
  display_name: string;
  alias: string;
  city: string;
  area: string;
  phone: string;
  email: string;
  pan: string;
  account_type: string;
  /** The group's name, or none. */
  account_group: string;
  representative: string;
  /** Empty for the statement of the account's type. */
  financial_statement: string;
  opening_balance: number;
  opening_balance_type: 'debit' | 'credit';
  /** Of all postings in this year, without the opening balance. */
  total_debit: number;
  total_credit: number;
  addresses: AccountAddress[];
  default_address_id: string;
}

export interface AccountType {
  id: string;
  name: string;
  display_order: number;
}

export const listAccounts = endpoint('GET', '/api/zarvo/accounts').answers<Account[]>();
export const getAccount = endpoint('GET', '/api/zarvo/accounts/:id').answers<Account>();
export const listAccountTypes = endpoint('GET', '/api/zarvo/account-types').answers<{
  data: AccountType[];
}>();
