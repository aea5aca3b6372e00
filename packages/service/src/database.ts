import Database from 'better-sqlite3';

export type BooksDatabase = Database.Database;

/** What the database throws; its `code` begins "SQLITE_". */
export const SqliteError = Database.SqliteError;

/**
 * Opens a database that loses nothing with the power: an answered write is on the disk. Without FULL, a
 * write-ahead log would be synced only at checkpoints, and the last bills before a power cut would be gone.
 */
export function openWritable(file: string): BooksDatabase {
  const database = new Database(file);
  database.pragma('journal_mode = WAL');
  database.pragma('synchronous = FULL');
  database.pragma('foreign_keys = ON');
  database.pragma('busy_timeout = 5000');
  return database;
}

/** Opens a database for reading beside the one that writes. */
export function openReadOnly(file: string): BooksDatabase {
  const database = new Database(file, { readonly: true, fileMustExist: true });
  database.pragma('query_only = ON');
  database.pragma('busy_timeout = 5000');
  return database;
}

const statements = new WeakMap<BooksDatabase, Map<string, Database.Statement<unknown[]>>>();

/** A statement of this database, prepared once; its text comes from code, never from a request. */
export function prepared(database: BooksDatabase, sql: string): Database.Statement<unknown[]> {
  const known = statements.get(database) ?? new Map<string, Database.Statement<unknown[]>>();
  statements.set(database, known);
  const statement = known.get(sql) ?? database.prepare<unknown[]>(sql);
  known.set(sql, statement);
  return statement;
}
