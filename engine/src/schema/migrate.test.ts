/*
 * Lifts the books of each kept schema to the present one and checks that they end with the same
 * shape as new books and the same ledger totals. The later tests mostly hand migrateBooks small
 * steps of their own, to see that a failing step takes back those before it and that a broken
 * reference undoes the lift; newer books must be refused untouched. Each test works on its own
 * database file in a temporary folder.
 */
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BooksDatabase, openWritable, value, values } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { expectKeptSumsToAgree } from '../../testing/agreeing-sums';
import { shareChargesAnew } from '../journals/place-account';
import { fixtureOfThisSchema } from '../sample/fixture';
import { Change } from '../writing/change';
import { createSchema } from './create-schema';
import { migrateBooks } from './migrate';
import { SCHEMA_VERSION } from './steps';

const FIXTURES = new URL('./fixtures/', import.meta.url);

// Written once for each schema and then kept for good: later versions must still lift these books.
const present = new URL(`schema-${SCHEMA_VERSION}.sql`, FIXTURES);
// Must run before test.each reads the folder, so that a fixture just written is tested in the same
// run. Under CI nothing is written.
if (!existsSync(present) && !process.env.CI) writeFileSync(present, fixtureOfThisSchema());

let folder: string;
let database: BooksDatabase;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zarvo-schema-'));
  // A real file rather than `:memory:`, because migrateBooks puts its copy beside it, under a name
  // made from this one.
  database = openWritable(join(folder, 'data.db'));
});

afterEach(() => {
  database.close();
  rmSync(folder, { recursive: true });
});

const version = (books: BooksDatabase) => books.pragma('user_version', { simple: true });

/** Every table's columns and references, every index with its columns, and every trigger. */
function shape(books: BooksDatabase): unknown {
  const objects = books.prepare(
    "SELECT type, name, sql FROM sqlite_master WHERE name NOT LIKE 'sqlite_%' ORDER BY name",
  );
  // Only triggers are compared by their text, with blanks evened out: a table that grew by ALTER
  // TABLE has other SQL than one created whole. Its columns are compared in order, so an added
  // column must come last in new books too.
  return (objects.all() as { type: string; name: string; sql: string }[]).map(({ type, name, sql }) => {
    if (type === 'trigger') return [name, sql.replace(/\s+/g, ' ')];
    if (type === 'index') return [name, books.pragma(`index_xinfo("${name}")`)];
    return [name, books.pragma(`table_xinfo("${name}")`), books.pragma(`foreign_key_list("${name}")`)];
  });
}

test.each(readdirSync(FIXTURES))('the year of %s ends like new books, with all its figures', fixture => {
  database.exec(readFileSync(new URL(fixture, FIXTURES), 'utf8'));
  const ledger = database.prepare('SELECT count(*), sum(debit), sum(credit) FROM ledger').raw();
  const before = ledger.get();
  migrateBooks(database);
  const fresh = new Database(':memory:');
  createSchema(fresh);
  expect(shape(database)).toEqual(shape(fresh));
  expect(version(database)).toBe(SCHEMA_VERSION);
  expect(ledger.get()).toEqual(before);
  expectKeptSumsToAgree(database);
  expect(database.pragma('foreign_key_check')).toEqual([]);
});

test('a charge that comes back is no part any more of what goods cost, and all others are', () => {
  database.exec(readFileSync(new URL('schema-5.sql', FIXTURES), 'utf8'));
  const bank = "(SELECT id FROM accounts_master WHERE display_name = 'Canara Bank')";
  // Each bill gets two charges on the account of its own goods and one on the bank. The odd 10,001
  // tests the rounding: of two lines of equal worth the first takes 5,001 and the last the
  // remaining 5,000.
  for (const [kind, amount, account] of [
    ['ADD', 10_001, 'account'],
    ['LESS', 777, 'account'],
    ['ADD', 50_000, bank],
  ] as const) {
    database.exec(`INSERT INTO invoice_items (id, invoice, position, line_type, account, net_amount)
      SELECT id || '${kind}${amount}', invoice, 99, '${kind}', ${account}, ${amount} FROM invoice_items
      WHERE line_type = 'ITEM' GROUP BY invoice`);
  }
  migrateBooks(database);
  // Without this, a step that shared out nothing could pass unnoticed.
  expect(value(database, 'SELECT max(added) FROM invoice_items')).toBeGreaterThan(0);
  const change = new Change(database);
  // The step shares charges in SQL and shareChargesAnew in code; working them out again must leave
  // nothing to note.
  for (const id of values<string>(database, 'SELECT id FROM accounts_master')) shareChargesAnew(change, id);
  expect(change.notes).toEqual([]);
});

test('older books are copied and lifted in one step, or not at all', () => {
  database.exec(`CREATE TABLE towns (id TEXT, name TEXT); INSERT INTO towns VALUES ('t1', 'TENALI');
    PRAGMA user_version = 1`);
  const addDistrict = (books: BooksDatabase) =>
    books.exec("ALTER TABLE towns ADD COLUMN district TEXT DEFAULT ''");
  const fail = () => {
    throw new Error('The power went.');
  };
  const columns = () => values(database, "SELECT name FROM pragma_table_info('towns')");

  // The first step succeeds, yet its column must be gone too, since all steps share one
  // transaction.
  expect(() => migrateBooks(database, [addDistrict, fail])).toThrow('The power went.');
  expect([version(database), columns()]).toEqual([1, ['id', 'name']]);

  migrateBooks(database, [addDistrict]);
  expect([version(database), columns()]).toEqual([2, ['id', 'name', 'district']]);
  expect(database.pragma('foreign_keys', { simple: true })).toBe(1);
  const copy = new Database(join(folder, 'data.db.schema-1'));
  expect([version(copy), value(copy, 'SELECT name FROM towns')]).toEqual([1, 'TENALI']);
  copy.close();
});

test('a step that leaves a record pointing nowhere is undone', () => {
  createSchema(database);
  database.exec(`PRAGMA user_version = 1; INSERT INTO account_types (id, name, statement) VALUES ('t1', 'Cash', 'trading');
    INSERT INTO accounts_master (id, display_name, account_type) VALUES ('a1', 'Cash', 't1')`);
  // The deletion itself goes through, as foreign keys are off during the steps; the check before
  // the commit finds a1 without its type and throws.
  expect(() => migrateBooks(database, [books => books.exec('DELETE FROM account_types')])).toThrow(
    'point nowhere',
  );
  expect(value(database, 'SELECT count(*) FROM account_types')).toBe(1);
});

test('books of a newer schema are refused and stay untouched', () => {
  createSchema(database);
  database.pragma('user_version = 99');
  expect(() => migrateBooks(database)).toThrow('newer version of Zarvo');
  expect(version(database)).toBe(99);
  // The version is checked before the copy is made, so a refusal leaves no file behind.
  expect(existsSync(join(folder, 'data.db.schema-99'))).toBe(false);
});
