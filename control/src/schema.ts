import { type BooksDatabase, openWritable, row, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';

// Times are ISO texts in UTC, so that they compare as texts; empty where there is none.

const FIRST = `
CREATE TABLE accounts (
  id TEXT PRIMARY KEY,
  email TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
  password_hash TEXT NOT NULL,
  created_at TEXT NOT NULL
) STRICT;

-- One sign-in lives through all renewals of its token.
CREATE TABLE sign_ins (
  id TEXT PRIMARY KEY,
  account TEXT NOT NULL REFERENCES accounts (id)
) STRICT;

CREATE TABLE tokens (
  hash BLOB PRIMARY KEY,
  sign_in TEXT NOT NULL REFERENCES sign_ins (id) ON DELETE CASCADE,
  expires_at TEXT NOT NULL
) STRICT;
CREATE INDEX tokens_by_sign_in ON tokens (sign_in);

CREATE TABLE stores (
  id TEXT PRIMARY KEY,
  owner TEXT NOT NULL REFERENCES accounts (id),
  trade_name TEXT NOT NULL,
  legal_name TEXT NOT NULL,
  place TEXT NOT NULL,
  gstin TEXT NOT NULL,
  created_at TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'unassigned'
    CHECK (status IN ('unassigned', 'active', 'pending', 'frozen', 'recovery_required', 'unmanaged')),
  epoch INTEGER NOT NULL DEFAULT 0,
  primary_device TEXT NOT NULL DEFAULT '',
  lease_expires_at TEXT NOT NULL DEFAULT '',
  handoff TEXT NOT NULL DEFAULT '',
  handoff_target TEXT NOT NULL DEFAULT '',
  handoff_started_at TEXT NOT NULL DEFAULT '',
  CHECK ((status IN ('pending', 'frozen')) = (handoff <> '')),
  CHECK (epoch = 0 OR (primary_device <> '' AND lease_expires_at <> ''))
) STRICT;

CREATE TABLE members (
  account TEXT NOT NULL REFERENCES accounts (id),
  store TEXT NOT NULL REFERENCES stores (id),
  role TEXT NOT NULL,
  PRIMARY KEY (account, store)
) STRICT, WITHOUT ROWID;

CREATE TABLE ledgers (
  id TEXT PRIMARY KEY,
  store TEXT NOT NULL REFERENCES stores (id),
  fy_start TEXT NOT NULL,
  fy_end TEXT NOT NULL,
  UNIQUE (store, fy_start)
) STRICT;

-- A sign-up that is sent again gets its first answer.
CREATE TABLE sign_ups (
  account TEXT NOT NULL REFERENCES accounts (id),
  key TEXT NOT NULL,
  ledger TEXT NOT NULL REFERENCES ledgers (id),
  PRIMARY KEY (account, key)
) STRICT, WITHOUT ROWID;

CREATE TABLE devices (
  id TEXT PRIMARY KEY,
  store TEXT NOT NULL REFERENCES stores (id),
  label TEXT NOT NULL,
  secret_hash BLOB NOT NULL,
  revoked INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL,
  last_seen_at TEXT NOT NULL
) STRICT;
CREATE INDEX devices_by_store ON devices (store);

CREATE TABLE device_sign_ins (
  device TEXT NOT NULL REFERENCES devices (id),
  sign_in TEXT NOT NULL REFERENCES sign_ins (id) ON DELETE CASCADE,
  PRIMARY KEY (device, sign_in)
) STRICT, WITHOUT ROWID;
CREATE INDEX devices_by_sign_in ON device_sign_ins (sign_in);

-- Stores that a sign-in may no longer open, since its device was removed from them.
CREATE TABLE lost_stores (
  sign_in TEXT NOT NULL REFERENCES sign_ins (id) ON DELETE CASCADE,
  store TEXT NOT NULL REFERENCES stores (id),
  PRIMARY KEY (sign_in, store)
) STRICT, WITHOUT ROWID;

-- Only verified backups are recorded; a higher number is a newer backup, whatever the devices' clocks say.
CREATE TABLE backups (
  number INTEGER PRIMARY KEY AUTOINCREMENT,
  id TEXT NOT NULL UNIQUE,
  ledger TEXT NOT NULL REFERENCES ledgers (id),
  root TEXT NOT NULL,
  sha256 TEXT NOT NULL,
  source_size INTEGER NOT NULL,
  captured_at TEXT NOT NULL,
  kind TEXT NOT NULL,
  source TEXT NOT NULL DEFAULT '',
  pinned INTEGER NOT NULL DEFAULT 0,
  device TEXT NOT NULL,
  epoch INTEGER NOT NULL,
  handoff TEXT NOT NULL DEFAULT ''
) STRICT;
CREATE INDEX backups_by_ledger ON backups (ledger, number);
CREATE INDEX backups_by_handoff ON backups (handoff) WHERE handoff <> '';

CREATE TABLE pages (
  number INTEGER PRIMARY KEY,
  store TEXT NOT NULL REFERENCES stores (id),
  digest BLOB NOT NULL,
  bytes BLOB NOT NULL,
  UNIQUE (store, digest)
) STRICT;

-- Which page stands at which place of a year's file, from the backup "first" on and up to before the backup "next"
-- (none: still). A backup adds rows only for what has changed, where a page list of its own would repeat them all.
CREATE TABLE page_places (
  ledger TEXT NOT NULL REFERENCES ledgers (id),
  place INTEGER NOT NULL,
  first INTEGER NOT NULL,
  next INTEGER,
  page INTEGER NOT NULL REFERENCES pages (number),
  PRIMARY KEY (ledger, place, first)
) STRICT, WITHOUT ROWID;
CREATE INDEX places_by_page ON page_places (page);

-- Pages in no backup: sent for one that is still to come, or left over from those that were thinned out.
CREATE TABLE loose_pages (
  page INTEGER PRIMARY KEY REFERENCES pages (number),
  since TEXT NOT NULL
) STRICT;

CREATE TABLE wallet_entries (
  number INTEGER PRIMARY KEY,
  id TEXT NOT NULL UNIQUE,
  owner TEXT NOT NULL REFERENCES accounts (id),
  at TEXT NOT NULL,
  store TEXT NOT NULL,
  request TEXT NOT NULL,
  amount INTEGER NOT NULL CHECK (amount > 0),
  credit INTEGER NOT NULL,
  balance INTEGER NOT NULL
) STRICT;
CREATE INDEX wallet_entries_by_owner ON wallet_entries (owner, number);
`;

const BILL_READS = `
-- What the photos of a bill said, under the key that they came with. The photos themselves are kept nowhere.
CREATE TABLE bill_reads (
  store TEXT NOT NULL REFERENCES stores (id),
  key TEXT NOT NULL,
  id TEXT NOT NULL,
  at TEXT NOT NULL,
  result TEXT NOT NULL,
  PRIMARY KEY (store, key)
) STRICT;
CREATE INDEX bill_reads_by_age ON bill_reads (at);
`;

const PORTAL_LOGINS = `
-- Whose a login of the e-invoice portal is that names a GSTIN: the one company that had it when the login was first
-- read. Empty where none had it, or several.
CREATE TABLE portal_logins (
  gstin TEXT PRIMARY KEY,
  store TEXT NOT NULL
) STRICT, WITHOUT ROWID;
`;

const SEEN_TIME = `
-- What the clock showed last, and last on an earlier day.
CREATE TABLE seen_time (
  number INTEGER PRIMARY KEY CHECK (number = 1),
  latest TEXT NOT NULL,
  confirmed TEXT NOT NULL
) STRICT;
`;

const PAGES_APART = `
-- The pages of each company lie in a file of their own, where "page_list" finds those of a backup.
DROP TABLE loose_pages;
DROP TABLE page_places;
DROP TABLE pages;
ALTER TABLE backups ADD COLUMN page_list INTEGER NOT NULL DEFAULT 0;

-- Tells these records from those of other services, and their copy from a newer one.
CREATE TABLE records_state (
  id TEXT NOT NULL,
  revision INTEGER NOT NULL
) STRICT;
INSERT INTO records_state VALUES (lower(hex(randomblob(16))), 0);
`;

const KEPT_LOGINS = `
-- As whom a company asked the e-invoice portal last, sealed with the secret of the device that asked. It is used only in
-- place of a file of logins that was lost with the service's folder.
CREATE TABLE kept_logins (
  store TEXT PRIMARY KEY REFERENCES stores (id),
  sealed BLOB NOT NULL,
  replaces_file INTEGER NOT NULL DEFAULT 0
) STRICT, WITHOUT ROWID;
`;

const PROVED_SIGN_INS = `
-- A sign-in belongs to a device only once that device's secret came with it. Earlier ones needed no more than its id;
-- each computer at work shows its secret again within a minute.
DELETE FROM device_sign_ins;
`;

const OLD_PASSWORDS = `
-- A sign-in from before the last new password ends with the last device that it belongs to.
ALTER TABLE sign_ins ADD COLUMN needs_device INTEGER NOT NULL DEFAULT 0;
-- Made anew with the new column.
DROP TRIGGER IF EXISTS counted_UPDATE_sign_ins;
`;

/** Each step brings the schema one number forward; a step that has been released never changes. */
export const STEPS = [
  FIRST,
  BILL_READS,
  PORTAL_LOGINS,
  SEEN_TIME,
  PAGES_APART,
  KEPT_LOGINS,
  PROVED_SIGN_INS,
  OLD_PASSWORDS,
];

/** What the copy of the records leaves out: backups are nothing without their pages, and bills can be read again. */
const UNCOPIED = ['backups', 'bill_reads', 'seen_time', 'records_state'];

/** Columns that change all the time, and of which older values do no harm: they alone are no reason for a new copy. */
const PASSING_COLUMNS = ['lease_expires_at', 'last_seen_at'];

export function openControlDatabase(file: string, busyPatienceMs: number): BooksDatabase {
  const database = openWritable(file, busyPatienceMs);
  try {
    if (hasPages(database)) {
      throw new Refusal(
        503,
        'These accounts and backups come from an older version. Start the control service, which takes them over.',
      );
    }
    bringForward(database);
    countChanges(database);
    return database;
  } catch (error) {
    database.close();
    throw error;
  }
}

/** Whether an older version has left its backups' pages among the records. */
export function hasPages(database: BooksDatabase): boolean {
  return row(database, "SELECT 1 FROM sqlite_schema WHERE name = 'pages'") !== undefined;
}

export function bringForward(database: BooksDatabase): void {
  const number = Number(database.pragma('user_version', { simple: true }));
  if (number > STEPS.length) {
    throw new Error(
      'The data folder was used by a newer version of the control service. Install that version.',
    );
  }
  for (const [index, step] of STEPS.entries()) {
    if (index < number) continue;
    database.transaction(() => {
      database.exec(step);
      database.pragma(`user_version = ${index + 1}`);
    })();
  }
}

/** The tables that the copy of the records has, too. */
export function copiedTables(database: BooksDatabase): string[] {
  return allTables(database).filter(table => !UNCOPIED.includes(table));
}

export function allTables(database: BooksDatabase, schema = 'main'): string[] {
  return values<string>(
    database,
    `SELECT name FROM ${schema}.sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%'`,
  );
}

export function columnsOf(database: BooksDatabase, table: string, schema = 'main'): string[] {
  return values<string>(database, 'SELECT name FROM pragma_table_info(?, ?)', table, schema);
}

/** The database itself counts, so that a change is noticed whoever makes it: the service or a command beside it. */
function countChanges(database: BooksDatabase): void {
  for (const table of copiedTables(database)) {
    const isChanged = columnsOf(database, table)
      .filter(column => !PASSING_COLUMNS.includes(column))
      .map(column => `old.${column} IS NOT new.${column}`);
    const occasions = { INSERT: '', DELETE: '', UPDATE: `WHEN ${isChanged.join(' OR ')}` };
    for (const [change, condition] of Object.entries(occasions)) {
      database.exec(
        `CREATE TRIGGER IF NOT EXISTS counted_${change}_${table} AFTER ${change} ON ${table} ${condition}
         BEGIN UPDATE records_state SET revision = revision + 1; END`,
      );
    }
  }
}
