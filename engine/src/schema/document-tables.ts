/*
 * Holds the SQL for documents and the money they post. An invoice_master row is the head of a
 * bill, return or note; its lines are in invoice_items and its party is a row of
 * invoice_party_details that no other document can use as its party. Its money goes through one
 * journal_master row that points back by `invoice`, while a typed voucher leaves that column null.
 * Ledger rows hang on the `entry` of journal_master, not on its `id` as other references do.
 * Triggers in kept-sums.ts watch these tables, so writing here also changes the sums and item
 * lines kept there.
 */
import { day, flag, given, milli, oneOf, paise, text, to, whole } from './columns';

/**
 * These codes feed the CHECK of invoice_master and that of the bill books in transaction_types,
 * and `as const` lets InvoiceType be the union of exactly these strings. A new code needs a
 * decision in each set of invoice-type.ts: the compiler won't ask for it, and a code that is in
 * none of them counts as party credited, not received and without output tax. A database that
 * exists already keeps the CHECK it was created with, so a longer list here reaches only newly
 * created tables. The order of the codes has no effect on the checks.
 */
export const INVOICE_TYPES = ['SIN', 'PIN', 'SR', 'PR', 'CNI', 'CNR', 'DNI', 'DNR', 'OPN', 'OSL'] as const;
/**
 * Typed vouchers and the postings of bills share these codes, since both are rows of
 * journal_master and the column has no default. The two differ in numbering: vouchers_by_number
 * covers only rows without an invoice, so a posting can carry its bill's number without clashing
 * with a typed voucher. The UNIQUE on `invoice` allows one posting for each bill but any number of
 * nulls. In the ledger a row has a debit or a credit, neither below zero; 500 and 200 in one row
 * is refused, while 0 and 0 passes and is ignored by the triggers that keep sums.
 */
const VOUCHER_TYPES = ['CR', 'BR', 'CP', 'BP', 'JV'] as const;

// Every document gets an `entry` at its first save and keeps it: one rising number over all kinds, by which
// documents of one day are ordered. A bill's posting voucher has the entry of its bill.

export const documentTables = `
-- The party as it was billed; later changes of the account don't touch it.
CREATE TABLE invoice_party_details (
  id TEXT PRIMARY KEY,
  account_id ${to('accounts_master')},
  address_id ${to('accounts_addresses')},
  name ${text},
  legal_name ${text},
  address_1 ${text},
  address_2 ${text},
  state_name ${text},
  mandal ${text},
  district ${text},
  place ${text},
  gstin ${text},
  state_code ${text},
  pincode ${text},
  aadhaar ${text},
  pan ${text},
  phone ${text},
  email ${text},
  licenses TEXT NOT NULL DEFAULT '{}'
) STRICT;
CREATE INDEX parties_by_name ON invoice_party_details (name COLLATE NOCASE);
CREATE INDEX parties_by_gstin ON invoice_party_details (gstin) WHERE gstin <> '';

-- Bills, returns, notes, other purchases and other sales.
CREATE TABLE invoice_master (
  entry INTEGER PRIMARY KEY,
  id TEXT NOT NULL UNIQUE,
  invoice_type ${oneOf('invoice_type', INVOICE_TYPES)},
  document_series ${to('document_series')} NOT NULL,
  series ${text},
  series_number INTEGER NOT NULL,
  invoice_number ${text},
  date ${day('date')},
  invoice_date ${day('invoice_date')},
  posting_date ${text},
  due_date ${text},
  delivery_date ${text},
  payment_mode ${oneOf('payment_mode', ['cash', 'credit', 'card', 'wallet'])},
  settlement_account ${to('accounts_master')},
  broker_account ${to('accounts_master')},
  debit_account ${to('accounts_master')},
  credit_account ${to('accounts_master')},
  party_account ${to('accounts_master')},
  party ${to('invoice_party_details')} NOT NULL,
  ship_to_party ${to('invoice_party_details')},
  self_details_id ${text},
  party_has_gstin ${flag},
  is_igst ${flag},
  trade_channel ${text},
  transport ${text},
  vehicle_number ${text},
  gross_amount ${paise},
  discount_amount ${paise},
  taxable_amount ${paise},
  cgst_amount ${paise},
  sgst_amount ${paise},
  igst_amount ${paise},
  other_additions ${paise},
  other_deductions ${paise},
  round_off ${paise},
  net_amount ${paise},
  UNIQUE (document_series, series_number)
) STRICT;
CREATE INDEX invoices_by_date ON invoice_master (invoice_type, date, payment_mode);
CREATE INDEX invoices_by_own_date ON invoice_master (invoice_type, invoice_date);
CREATE INDEX invoices_by_party ON invoice_master (party_account, date);
CREATE UNIQUE INDEX invoices_by_party_details ON invoice_master (party);
CREATE UNIQUE INDEX invoices_by_recipient ON invoice_master (ship_to_party) WHERE ship_to_party IS NOT NULL;

-- Every line, charges too.
CREATE TABLE invoice_items (
  id TEXT PRIMARY KEY,
  invoice ${to('invoice_master')} NOT NULL,
  position INTEGER NOT NULL,
  line_type ${oneOf('line_type', ['ITEM', 'ADD', 'ADDG', 'LESS'])},
  product_id ${to('stock')},
  category_id ${to('item_categories')},
  sku ${text},
  name ${text},
  description ${text},
  hsn ${text},
  quantity ${milli},
  cases ${milli},
  pieces_per_case ${given},
  conversion_basis ${text},
  quantity_conversion_factor ${given},
  converted_unit ${text},
  conversion_precision ${whole},
  price ${given},
  included_unit_price ${given},
  excluded_unit_price ${given},
  agreed_unit_price ${given},
  calculation_mode ${text},
  entered_amount ${paise},
  amount_tax_basis ${text},
  discount_tax_basis ${text},
  discounts TEXT NOT NULL DEFAULT '[]',
  discount_percent ${given},
  discount_amount ${paise},
  gross_amount ${paise},
  taxable_amount ${paise},
  tax_rate ${given},
  cgst_rate ${given},
  sgst_rate ${given},
  igst_rate ${given},
  cgst_amount ${paise},
  sgst_amount ${paise},
  igst_amount ${paise},
  net_amount ${paise},
  batch_id ${to('stock_batches')},
  batch_number ${text},
  manufactured ${text},
  expiry ${text},
  delivery_reference ${text},
  original_invoice_number ${text},
  original_invoice_date ${text},
  -- What the line posts to, looked up when the document is saved.
  account ${to('accounts_master')},
  cgst_account ${to('accounts_master')},
  sgst_account ${to('accounts_master')},
  igst_account ${to('accounts_master')},
  -- The document's charges that belong to the cost of this line's goods.
  added ${paise},
  added_tax ${paise},
  deducted ${paise},
  rate_difference_source ${to('invoice_items')} UNIQUE,
  cost_price_basis ${text},
  cost_allocation_kind ${text},
  cost_allocation_basis ${text},
  cost_allocation_precision INTEGER NOT NULL DEFAULT 3
) STRICT;
CREATE INDEX items_by_invoice ON invoice_items (invoice, position);
CREATE INDEX items_by_product ON invoice_items (product_id, invoice);
CREATE INDEX items_by_batch ON invoice_items (batch_id) WHERE batch_id IS NOT NULL;
CREATE INDEX items_by_original ON invoice_items (upper(trim(original_invoice_number)))
  WHERE original_invoice_number <> '';

-- What a bill line took from goods that had come or gone before.
CREATE TABLE invoice_goods_allocations (
  id TEXT PRIMARY KEY,
  invoice_item ${to('invoice_items')} NOT NULL,
  movement ${to('inventory_movements')} NOT NULL,
  quantity INTEGER NOT NULL CHECK (quantity > 0),
  reference ${text},
  movement_date ${text}
) STRICT;
CREATE INDEX goods_allocations_by_movement ON invoice_goods_allocations (movement);
CREATE INDEX goods_allocations_by_line ON invoice_goods_allocations (invoice_item);

CREATE TABLE irn_details (
  invoice TEXT PRIMARY KEY REFERENCES invoice_master (id),
  details TEXT NOT NULL
) STRICT;

-- Earlier versions of changed, deleted and cancelled documents, as they were shown.
CREATE TABLE altered_invoices (
  id TEXT PRIMARY KEY,
  invoice_id TEXT NOT NULL,
  status ${oneOf('status', ['M', 'D', 'C'])},
  changed_at TEXT NOT NULL,
  document TEXT NOT NULL,
  register TEXT NOT NULL
) STRICT;
CREATE INDEX altered_invoices_by_time ON altered_invoices (changed_at);

-- Typed vouchers, and one posting voucher for each document of invoice_master.
CREATE TABLE journal_master (
  entry INTEGER PRIMARY KEY,
  id TEXT NOT NULL UNIQUE,
  voucher_type ${oneOf('voucher_type', VOUCHER_TYPES)},
  date ${day('date')},
  document_series ${to('document_series')},
  series ${text},
  series_number INTEGER,
  voucher_number ${text},
  mode ${text},
  narration ${text},
  adjustment_type ${text},
  external_reference ${text},
  external_reference_date ${text},
  note_description ${text},
  cheque_number ${text},
  cheque_date ${text},
  invoice ${to('invoice_master')} UNIQUE
) STRICT;
CREATE UNIQUE INDEX vouchers_by_number ON journal_master (document_series, series_number) WHERE invoice IS NULL;
CREATE INDEX vouchers_by_date ON journal_master (date, entry);

-- The journal of money: every balance is a query over it. Written by post alone.
CREATE TABLE ledger (
  entry INTEGER NOT NULL REFERENCES journal_master (entry),
  position INTEGER NOT NULL,
  id TEXT NOT NULL UNIQUE,
  account ${to('accounts_master')} NOT NULL,
  date ${day('date')},
  debit INTEGER NOT NULL CHECK (debit >= 0),
  credit INTEGER NOT NULL CHECK (credit >= 0),
  narration ${text},
  subaccount ${to('accounts_master')},
  subaccount_name ${text},
  category_id ${to('item_categories')},
  company_name ${text},
  PRIMARY KEY (entry, position),
  CHECK (debit = 0 OR credit = 0)
) STRICT, WITHOUT ROWID;
-- Holds all that a balance needs, so that sums read it alone.
CREATE INDEX ledger_by_account ON ledger (account, date, entry, position, debit, credit);
CREATE INDEX ledger_by_date ON ledger (date, entry);

CREATE TABLE issued_cheques (
  id TEXT PRIMARY KEY,
  bank_account ${to('accounts_master')} NOT NULL,
  payee_account ${to('accounts_master')} NOT NULL,
  cheque_number ${text},
  issued_date ${day('issued_date')},
  cheque_date ${text},
  cleared_date ${text},
  cancelled_date ${text},
  amount INTEGER NOT NULL CHECK (amount > 0),
  narration ${text},
  payment_voucher ${to('journal_master')} UNIQUE
) STRICT;
`;
