import { type BooksDatabase, rows, values } from '@zarvo/service/database';
import type { Change } from './change';

const REFERENCES = `
  SELECT child.name AS "table", reference."from" AS "column"
  FROM sqlite_master child JOIN pragma_foreign_key_list(child.name) reference
  WHERE child.type = 'table' AND reference."table" = ?
  ORDER BY child.name, reference."from"`;

/** Texts that hold ids inside: a document under entry and settings are kept as the page sent them. */
const TEXTS = [
  { table: 'entry_drafts', key: 'id', column: 'opener' },
  { table: 'entry_drafts', key: 'id', column: 'value' },
  { table: 'entry_drafts', key: 'id', column: 'source' },
  { table: 'settings', key: 'key', column: 'value' },
];

/**
 * Makes everything that points at one record point at another of the same table. The columns are read from the
 * schema, so that a new one can't be forgotten.
 */
export function moveReferences(change: Change, table: string, from: string, to: string): void {
  const { database } = change;
  for (const reference of referencesTo(database, table)) {
    change.updateWhere(reference.table, { [reference.column]: from }, { [reference.column]: to });
  }
  for (const { table, key, column } of TEXTS) {
    const sql = `UPDATE ${table} SET ${column} = replace(${column}, @from, @to)
      WHERE instr(${column}, @from) > 0 RETURNING ${key}`;
    const ids = values(database, sql, { from, to });
    for (const id of ids) change.note('changed', table, String(id));
  }
}

function referencesTo(database: BooksDatabase, table: string): { table: string; column: string }[] {
  return rows<{ table: string; column: string }>(database, REFERENCES, table);
}
