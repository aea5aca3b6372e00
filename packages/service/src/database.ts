import { dirname } from 'node:path';
import Database from 'better-sqlite3';
import { hasRoom, noteDataFolder } from './disk-room';
import { type OpenedTables, openedTables, TableUse } from './table-use';

export type BooksDatabase = Database.Database;

/** What the database throws; its `code` begins "SQLITE_". */
export const SqliteError = Database.SqliteError;

/**
 * Opens a database that loses nothing with the power: an answered write is on the disk. Without FULL, a
 * write-ahead log would be synced only at checkpoints, and the last bills before a power cut would be gone.
 */
export function openWritable(file: string, busyPatienceMs = 5000): BooksDatabase {
  const folder = dirname(file);
  noteDataFolder(folder);
  if (!hasRoom(folder)) throw new SqliteError('The disk has too little room left.', 'SQLITE_FULL');
  const database = new Database(file);
  try {
    database.pragma('journal_mode = WAL');
    database.pragma('synchronous = FULL');
    database.pragma('foreign_keys = ON');
    // What a statement could still take back would go into a temporary file: for a long bill, thousands of small writes.
    database.pragma('temp_store = MEMORY');
    database.pragma(`busy_timeout = ${busyPatienceMs}`);
    return database;
  } catch (error) {
    // On Windows nobody could put a sound file in the place of a damaged one that is still open.
    database.close();
    throw error;
  }
}

/**
 * For what has to outlive this process but not a power cut: commits without waiting for the disk, which the next other
 * commit takes it to.
 */
export function commitUnsynced<Result>(database: BooksDatabase, work: () => Result): Result {
  database.pragma('synchronous = NORMAL');
  try {
    return work();
  } finally {
    database.pragma('synchronous = FULL');
  }
}

/** Opens a database for reading beside the one that writes. */
export function openReadOnly(file: string): BooksDatabase {
  const database = new Database(file, { readonly: true, fileMustExist: true });
  database.pragma('query_only = ON');
  database.pragma('busy_timeout = 5000');
  return database;
}

// The texts of statements come from code, never from a request; what a request says is a parameter. What a
// query gives is named once, where its text stands: the caller's type and the columns are read side by side.

/** All records that a query finds, a field for each column. */
export function rows<Row = unknown>(database: BooksDatabase, sql: string, ...parameters: unknown[]): Row[] {
  return prepared(database, 'records', sql, parameters).all(...parameters) as Row[];
}

/** The first record that a query finds. */
export function row<Row = unknown>(
  database: BooksDatabase,
  sql: string,
  ...parameters: unknown[]
): Row | undefined {
  return prepared(database, 'records', sql, parameters).get(...parameters) as Row | undefined;
}

/** The first column of the first record; nothing where there is none. */
export function value<Value = unknown>(
  database: BooksDatabase,
  sql: string,
  ...parameters: unknown[]
): Value | undefined {
  return prepared(database, 'values', sql, parameters).get(...parameters) as Value | undefined;
}

/** The first column of all records. */
export function values<Value = unknown>(
  database: BooksDatabase,
  sql: string,
  ...parameters: unknown[]
): Value[] {
  return prepared(database, 'values', sql, parameters).all(...parameters) as Value[];
}

/** All records as lists of their columns: much quicker than `rows` where an answer has thousands. */
export function tuples<Tuple extends unknown[] = unknown[]>(
  database: BooksDatabase,
  sql: string,
  ...parameters: unknown[]
): Tuple[] {
  return prepared(database, 'tuples', sql, parameters).all(...parameters) as Tuple[];
}

/** Changes the database. */
export function run(database: BooksDatabase, sql: string, ...parameters: unknown[]): Database.RunResult {
  return prepared(database, 'records', sql, parameters).run(...parameters);
}

type Form = 'records' | 'values' | 'tuples';
type Statement = Database.Statement<unknown[]>;

interface KnownStatement {
  statement: Statement;
  /** Found out where somebody follows them. */
  tables?: OpenedTables;
}

interface Connection {
  statements: Record<Form, Map<string, KnownStatement>>;
  use: TableUse | null;
}

const connections = new WeakMap<BooksDatabase, Connection>();

function connectionOf(database: BooksDatabase): Connection {
  let connection = connections.get(database);
  if (!connection) {
    connection = { statements: { records: new Map(), values: new Map(), tuples: new Map() }, use: null };
    connections.set(database, connection);
  }
  return connection;
}

/** Each form has statements of its own: a statement told to answer lists would do so for every caller. */
function prepared(database: BooksDatabase, form: Form, sql: string, parameters: unknown[]): Statement {
  const { statements, use } = connectionOf(database);
  let known = statements[form].get(sql);
  if (!known) {
    const statement = database.prepare<unknown[]>(sql);
    if (form === 'values') statement.pluck();
    if (form === 'tuples') statement.raw();
    known = { statement };
    statements[form].set(sql, known);
  }
  if (use) {
    known.tables ??= openedTables(database, sql, parameters);
    use.add(known.tables);
  }
  return known.statement;
}

/** From here on says which tables the statements of a connection touch. */
export function followTables(database: BooksDatabase): TableUse {
  const use = new TableUse();
  connectionOf(database).use = use;
  return use;
}

/**
 * Notes in `use` what the work touches. Whoever is given its result a second time passes the same notes: all of them
 * count as touched now.
 */
export function touching<Result>(database: BooksDatabase, use: TableUse, work: () => Result): Result {
  const connection = connectionOf(database);
  const outer = connection.use;
  connection.use = use;
  try {
    return work();
  } finally {
    connection.use = outer;
    outer?.join(use);
  }
}
