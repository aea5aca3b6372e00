import { type BooksDatabase, openWritable } from '@zarvo/service/database';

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

/** Each step brings the schema one number forward; a step that has been released never changes. */
const STEPS = [FIRST, BILL_READS, PORTAL_LOGINS, SEEN_TIME];

export function openControlDatabase(file: string, busyPatienceMs: number): BooksDatabase {
  const database = openWritable(file, busyPatienceMs);
  try {
    bringForward(database);
    return database;
  } catch (error) {
    database.close();
    throw error;
  }
}

function bringForward(database: BooksDatabase): void {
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
