/*
 * Holds, as one SQL script, tables that stand around the accounts, stock and bills: drafts,
 * settings, the log of requests, suppliers' names for items, what last year handed over, and links
 * to the databases of other companies. The string does nothing until it is executed. Tables such
 * as stock and accounts_master are only referred to here; SQLite lets a reference be declared
 * before its table exists.
 */
import { given, oneOf, text, to, whole } from './columns';

/**
 * A change here needs a step in steps.ts as well, since older books get their tables there and the
 * migration test compares the two. With foreign keys on, deleting an account, item or batch sets
 * its column in carried_records to NULL, and deleting a note line does the same to credited_by in
 * earlier_lines, so those rows outlive what they point at. UNIQUE on credited_by lets a note line
 * credit no more than one earlier line, while many rows may hold NULL. In
 * consolidated_account_members a consolidated account has at most one row for each database.
 */
export const serviceTables = `
CREATE TABLE entry_drafts (
  id TEXT PRIMARY KEY,
  family ${text},
  kind ${text},
  document_id ${text},
  number ${text},
  party ${text},
  lines ${whole},
  amount ${given},
  opener TEXT NOT NULL DEFAULT '{}',
  value TEXT NOT NULL,
  source TEXT,
  revision INTEGER NOT NULL CHECK (revision > 0),
  updated TEXT NOT NULL
) STRICT;

CREATE TABLE footer_messages (
  id TEXT PRIMARY KEY,
  message ${text},
  sort_order ${whole}
) STRICT;

CREATE TABLE footer_message_series (
  id TEXT PRIMARY KEY,
  message ${to('footer_messages')} NOT NULL,
  series ${to('document_series')} NOT NULL,
  UNIQUE (message, series)
) STRICT;

CREATE TABLE settings (
  key TEXT PRIMARY KEY,
  value TEXT NOT NULL
) STRICT;

CREATE TABLE request_log (
  id INTEGER PRIMARY KEY,
  received TEXT NOT NULL,
  route ${text},
  action ${text},
  outcome ${oneOf('outcome', ['done', 'refused', 'failed', 'repeat', 'started', 'stopped'])},
  request_id ${text},
  repeat_of INTEGER,
  user_name ${text},
  user_email ${text},
  device_label ${text},
  via ${text},
  ip ${text},
  status ${whole},
  path ${text},
  changes TEXT NOT NULL DEFAULT '[]',
  -- The answer that a repeated request gets again; none when it was too large to keep.
  answer_status INTEGER,
  answer_type TEXT,
  answer_body BLOB
) STRICT;
CREATE INDEX requests_by_time ON request_log (received);
CREATE INDEX requests_by_request_id ON request_log (request_id) WHERE request_id <> '';
CREATE INDEX requests_under_way ON request_log (id) WHERE outcome = 'started';

-- What a supplier's bills call an item, without blanks and signs. One name may stand for several of its packs.
-- Whose bills print no GSTIN is known by his name in its place.
CREATE TABLE supplier_items (
  id TEXT PRIMARY KEY,
  supplier_gstin ${text},
  printed_name ${text},
  printed_code ${text},
  item ${to('stock')} NOT NULL
) STRICT;
CREATE INDEX supplier_items_by_gstin ON supplier_items (supplier_gstin);

-- What the year before closed with when it last came over, by what its own books know it by. The records here that got
-- it are others after a merge, and none once they are deleted.
CREATE TABLE carried_records (
  n INTEGER PRIMARY KEY,
  kind ${text},
  record ${text},
  closed TEXT NOT NULL,
  account ${to('accounts_master')} ON DELETE SET NULL,
  item ${to('stock')} ON DELETE SET NULL,
  batch ${to('stock_batches')} ON DELETE SET NULL,
  UNIQUE (kind, record)
) STRICT;
CREATE INDEX carried_by_account ON carried_records (account, kind) WHERE account IS NOT NULL;
CREATE INDEX carried_by_item ON carried_records (item) WHERE item IS NOT NULL;
CREATE INDEX carried_by_batch ON carried_records (batch) WHERE batch IS NOT NULL;

-- Bill lines of last year's books: a price that this year agreed for them, and the note line that credits the difference.
CREATE TABLE earlier_lines (
  id TEXT PRIMARY KEY,
  agreed_unit_price REAL,
  credited_by ${to('invoice_items')} ON DELETE SET NULL UNIQUE
) STRICT;

CREATE TABLE company_databases (
  id TEXT PRIMARY KEY,
  label ${text},
  path ${text},
  entity ${text}
) STRICT;

CREATE TABLE consolidated_accounts (
  id TEXT PRIMARY KEY,
  name ${text}
) STRICT;

CREATE TABLE consolidated_account_members (
  id TEXT PRIMARY KEY,
  consolidated_account ${to('consolidated_accounts')} NOT NULL,
  database_id ${to('company_databases')} NOT NULL,
  -- An id of the other books; empty while the account isn't there yet.
  account_id ${text},
  UNIQUE (consolidated_account, database_id)
) STRICT;
`;
