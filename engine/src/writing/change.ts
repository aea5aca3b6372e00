import { type BooksDatabase, row, run, value, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { newRecordId } from './record-id';

type ColumnValue = string | number | boolean | null;

/** Column names come from code alone: they become SQL text. */
export type Row = Record<string, ColumnValue>;

export interface ChangeNote {
  op: 'created' | 'changed' | 'deleted';
  table: string;
  ids: Set<string>;
}

/** What a document's own rows already tell, what last year's books do, and the log itself. */
const UNNOTED = new Set(['stock_moves', 'carried_records', 'request_log']);

/**
 * What of a saved record counts in the year's figures without any document: what it opens with, where an account stands
 * in the statements, and what a pack of an item holds.
 */
const COUNTED_COLUMNS: Record<string, readonly string[]> = {
  accounts_master: [
    'opening_balance',
    'opening_balance_type',
    'account_type',
    'financial_statement',
    'account_group',
  ],
  inventory_opening_lots: ['batch', 'quantity', 'cost_exclusive', 'cost_inclusive'],
  stock: ['price', 'packing'],
};

/** What an item must have for its column to count: a price values the stock that it opens with, and nothing else. */
const ITEM_USES: Record<string, string> = {
  price: 'SELECT 1 FROM inventory_opening_lots WHERE item = @id',
  packing: `SELECT 1 FROM stock WHERE id = @id AND packing IS NOT NULL
    AND (EXISTS (SELECT 1 FROM stock_batches WHERE item = @id)
      OR EXISTS (SELECT 1 FROM invoice_items WHERE product_id = @id))`,
};

/** One change of the books, made inside a transaction: every row goes through it, so that the log can name it. */
export class Change {
  /** One note for each kind of change to a table, in the order in which they began. */
  readonly notes: ChangeNote[] = [];
  #hasChangedFigures = false;

  constructor(readonly database: BooksDatabase) {}

  /** Whether figures of the year are others now without any change of a document. */
  get hasChangedFigures(): boolean {
    return this.#hasChangedFigures;
  }

  /** Gives the row an id unless it brings one, and returns it. */
  insert(table: string, row: Row): string {
    const key = keyColumn(this.database, table);
    const full = key === 'id' && row.id === undefined ? { id: newRecordId(), ...row } : row;
    const columns = Object.keys(full);
    const sql = `INSERT INTO ${name(table)} (${columns.map(name).join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`;
    const { lastInsertRowid } = run(this.database, sql, Object.values(full).map(stored));
    const id = String(full[key] ?? lastInsertRowid);
    this.note('created', table, id);
    return id;
  }

  update(table: string, id: string, values: Row): void {
    const assignments = Object.keys(values).map(column => `${name(column)} = ?`);
    if (!assignments.length) return;
    this.#hasChangedFigures ||= this.#changesFigures(table, id, values);
    const sql = `UPDATE ${name(table)} SET ${assignments.join(', ')} WHERE ${name(keyColumn(this.database, table))} = ?`;
    const { changes } = run(this.database, sql, [...Object.values(values).map(stored), id]);
    if (!changes) throw missingRecord();
    this.note('changed', table, id);
  }

  /** For tables whose key is a name: changes the row, or makes it. */
  put(table: string, key: string, values: Row): void {
    const column = keyColumn(this.database, table);
    const isThere = row(this.database, `SELECT 1 FROM ${name(table)} WHERE ${name(column)} = ?`, key);
    if (isThere) this.update(table, key, values);
    else this.insert(table, { [column]: key, ...values });
  }

  delete(table: string, id: string): void {
    const sql = `DELETE FROM ${name(table)} WHERE ${name(keyColumn(this.database, table))} = ?`;
    if (!run(this.database, sql, id).changes) throw missingRecord();
    this.note('deleted', table, id);
  }

  /** Deletes every row that holds these values, such as the lines of one bill; returns how many there were. */
  deleteWhere(table: string, match: Row): number {
    const { condition, given } = matching(match);
    const sql = `DELETE FROM ${name(table)} WHERE ${condition} RETURNING ${name(keyColumn(this.database, table))}`;
    const ids = values(this.database, sql, given);
    for (const id of ids) this.note('deleted', table, String(id));
    return ids.length;
  }

  /**
   * Changes every row that holds these values; returns how many there were. It is for rows that only follow another
   * record, such as the accounts of a group with a new name, and so doesn't look for changed figures as `update` does.
   */
  updateWhere(table: string, match: Row, changed: Row): number {
    const assignments = Object.keys(changed).map(column => `${name(column)} = ?`);
    const { condition, given } = matching(match);
    const sql = `UPDATE ${name(table)} SET ${assignments.join(', ')} WHERE ${condition} RETURNING ${name(keyColumn(this.database, table))}`;
    const ids = values(this.database, sql, [...Object.values(changed).map(stored), ...given]);
    for (const id of ids) this.note('changed', table, String(id));
    return ids.length;
  }

  /** For rows changed by SQL of one's own. A record made here and filled in later counts as created only. */
  note(op: ChangeNote['op'], table: string, id: string): void {
    if (UNNOTED.has(table)) return;
    if (op === 'changed' && this.#noted('created', table)?.ids.has(id)) return;
    const note = this.#noted(op, table);
    if (note) note.ids.add(id);
    else this.notes.push({ op, table, ids: new Set([id]) });
  }

  #changesFigures(table: string, id: string, values: Row): boolean {
    const columns = COUNTED_COLUMNS[table]?.filter(column => values[column] !== undefined) ?? [];
    if (!columns.length || this.#noted('created', table)?.ids.has(id)) return false;
    const saved = row<Row>(this.database, `SELECT ${columns.join(', ')} FROM ${table} WHERE id = ?`, id);
    const changed = columns.filter(
      column => saved && (saved[column] ?? '') !== (stored(values[column] ?? null) ?? ''),
    );
    if (table !== 'stock') return changed.length > 0;
    return changed.some(column => row(this.database, ITEM_USES[column] ?? '', { id }) !== undefined);
  }

  #noted(op: ChangeNote['op'], table: string): ChangeNote | undefined {
    return this.notes.find(note => note.op === op && note.table === table);
  }
}

export function missingRecord(): Refusal {
  return new Refusal(404, 'This was deleted meanwhile. Go back and refresh the list.');
}

/** Not `IS ?` for all: an index that leaves out the rows without a value would stay unused, and the table be read. */
function matching(match: Row): { condition: string; given: (string | number | null)[] } {
  const conditions = Object.entries(match).map(([column, value]) =>
    value === null ? `${name(column)} IS NULL` : `${name(column)} = ?`,
  );
  const given = Object.values(match).filter(value => value !== null);
  return { condition: conditions.join(' AND '), given: given.map(stored) };
}

function stored(value: ColumnValue): string | number | null {
  return typeof value === 'boolean' ? Number(value) : value;
}

/** A long bill names its columns thousands of times. */
const names = new Map<string, string>();

/** Quoted, since "group" is a column here and a word of SQL. */
function name(text: string): string {
  const known = names.get(text);
  if (known) return known;
  if (!/^[a-z][a-z0-9_]*$/.test(text)) throw new Error(`"${text}" is no name of a table or column.`);
  const quoted = `"${text}"`;
  names.set(text, quoted);
  return quoted;
}

const keyColumns = new WeakMap<BooksDatabase, Map<string, string>>();

/** `id` for nearly all tables; those that only extend another record, or are named by a text, have their own. */
function keyColumn(database: BooksDatabase, table: string): string {
  const known = keyColumns.get(database) ?? new Map<string, string>();
  keyColumns.set(database, known);
  const key = known.get(table) ?? readKeyColumn(database, table);
  known.set(table, key);
  return key;
}

function readKeyColumn(database: BooksDatabase, table: string): string {
  const key = value(
    database,
    "SELECT name FROM pragma_table_info(?) WHERE name = 'id' OR pk = 1 ORDER BY name <> 'id'",
    table,
  );
  if (typeof key !== 'string') throw new Error(`The books have no table "${table}" with a key.`);
  return key;
}
