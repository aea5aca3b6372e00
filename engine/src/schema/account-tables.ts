/*
 * Holds the SQL for the tables that documents refer to: accounts with their addresses, the bill
 * and voucher books with their number series, the GST accounts and rates, and lists such as
 * places. It is one string that createSchema runs along with the other tables. The column helpers
 * give most columns a NOT NULL with a default, so an insert may leave them out; those made by
 * `oneOf` have no default unless one is written after it.
 */
import { given, oneOf, paise, text, to, whole } from './columns';
import { INVOICE_TYPES } from './document-tables';

/**
 * A series belongs to a bill book or to a voucher book: each IS NULL gives 0 or 1, so the last
 * CHECK of document_series fails when both are set (0 and 0) or neither is (1 and 1). An opening
 * balance is never negative; its side stands in opening_balance_type. Names of accounts are unique
 * without regard to ASCII case, so "Ram Stores" and "RAM STORES" can't both exist. With two
 * directions and three taxes, gst_accounts holds six rows at most. References to tables created
 * further down are fine, since SQLite looks them up only when rows are written.
 */
export const accountTables = `
CREATE TABLE account_types (
  id TEXT PRIMARY KEY,
  name ${text} UNIQUE,
  display_order ${whole},
  statement ${oneOf('statement', ['trading', 'profit_loss', 'balance_sheet'])}
) STRICT;

CREATE TABLE account_groups (
  id TEXT PRIMARY KEY,
  name ${text},
  classification ${text},
  schedule_number ${whole}
) STRICT;

CREATE TABLE accounts_master (
  id TEXT PRIMARY KEY,
  salutation ${text},
  legal_name ${text},
  trade_name ${text},
  display_name ${text},
  alias ${text},
  city ${text},
  area ${text},
  phone ${text},
  email ${text},
  pan ${text},
  account_type ${to('account_types')} NOT NULL,
  account_group ${text},
  representative ${text},
  financial_statement ${text},
  opening_balance ${paise} CHECK (opening_balance >= 0),
  opening_balance_type ${oneOf('opening_balance_type', ['debit', 'credit'])} DEFAULT 'debit',
  -- Deferred, since an account and its first address point at each other.
  default_address_id ${to('accounts_addresses')} DEFERRABLE INITIALLY DEFERRED
) STRICT;
CREATE UNIQUE INDEX accounts_by_name ON accounts_master (display_name COLLATE NOCASE);

CREATE TABLE accounts_addresses (
  id TEXT PRIMARY KEY,
  account ${to('accounts_master')} NOT NULL,
  address_1 ${text},
  address_2 ${text},
  place ${text},
  mandal ${text},
  district ${text},
  state ${text},
  state_code ${text},
  pincode ${text},
  phone ${text},
  alternate_phone ${text},
  contact_person ${text},
  default_transport ${text},
  email ${text},
  gstin ${text},
  aadhaar ${text},
  pan ${text},
  licenses TEXT NOT NULL DEFAULT '{}'
) STRICT;
CREATE INDEX addresses_by_account ON accounts_addresses (account);

CREATE TABLE item_categories (
  id TEXT PRIMARY KEY,
  name ${text}
) STRICT;

-- The bill books.
CREATE TABLE transaction_types (
  id TEXT PRIMARY KEY,
  invoice_type ${oneOf('invoice_type', INVOICE_TYPES)},
  description ${text},
  account ${to('accounts_master')},
  cash_account ${to('accounts_master')},
  -- Ids of the categories that the book sells; none for all.
  item_categories TEXT NOT NULL DEFAULT '[]',
  trade_channel ${text}
) STRICT;

-- The voucher books.
CREATE TABLE accounting_transaction_types (
  id TEXT PRIMARY KEY,
  description ${text},
  voucher_types TEXT NOT NULL DEFAULT '[]',
  cash_account_type ${to('account_types')},
  bank_account_type ${to('account_types')}
) STRICT;

CREATE TABLE document_series (
  id TEXT PRIMARY KEY,
  transaction_type ${to('transaction_types')},
  accounting_transaction_type ${to('accounting_transaction_types')},
  series ${text},
  current_number INTEGER NOT NULL DEFAULT 1 CHECK (current_number > 0),
  multi_key ${text},
  CHECK ((transaction_type IS NULL) <> (accounting_transaction_type IS NULL))
) STRICT;

CREATE TABLE gst_accounts (
  id TEXT PRIMARY KEY,
  direction ${oneOf('direction', ['output', 'input'])},
  tax ${oneOf('tax', ['cgst', 'sgst', 'igst'])},
  account ${to('accounts_master')} NOT NULL,
  UNIQUE (direction, tax)
) STRICT;

CREATE TABLE gst_rates (
  id TEXT PRIMARY KEY,
  rate ${given} UNIQUE
) STRICT;

CREATE TABLE company_info (
  key TEXT PRIMARY KEY,
  value ${text}
) STRICT;

CREATE TABLE places (
  id TEXT PRIMARY KEY,
  name ${text} UNIQUE
) STRICT;

CREATE TABLE reference_options (
  id TEXT PRIMARY KEY,
  kind ${text},
  label ${text},
  category ${text},
  sort_order ${whole}
) STRICT;
CREATE INDEX reference_options_by_kind ON reference_options (kind, sort_order, label);
`;
