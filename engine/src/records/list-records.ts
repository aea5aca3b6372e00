/*
 * Answers a request for a plain list of records with one SELECT that is put together from the
 * known collections. `listRecords` finds the collection, turns the filter and the sort into SQL,
 * reads the rows and converts their values, then adds linked records and finally narrows the
 * fields. Names from a request become part of the SQL only after they are found in the collection,
 * and the value of a filter is bound as a parameter. Whatever doesn't fit is refused with a
 * `Refusal`.
 */
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { COLLECTIONS, type Collection } from './collections';

interface RecordQuery {
  /**
   * A negative number means no limit, as SQLite has it for LIMIT.
   */
  perPage: number;
  sort?: string | undefined;
  filter?: string | undefined;
  fields?: string | undefined;
  expand?: string | undefined;
}

type BookRecord = Record<string, unknown>;

export function listRecords(database: BooksDatabase, name: string, query: RecordQuery): BookRecord[] {
  const collection = findCollection(name);
  const { condition, values } = readFilter(collection, query.filter);
  const found = rows(
    database,
    `SELECT ${Object.keys(collection.fields).map(quoted).join(', ')} FROM ${quoted(name)}
     ${condition} ORDER BY ${readSort(collection, query.sort)} LIMIT ?`,
    ...values,
    query.perPage,
  );
  const records = (found as BookRecord[]).map(row => shownRecord(collection, row));
  const expanded = query.expand ? expandRecords(database, collection, records, query.expand) : records;
  // Fields are picked last, because expansion needs the linking column and the id even if the
  // request leaves them out. A request that names its fields must therefore name `expand` as well
  // to keep the linked records.
  return query.fields ? pickFields(expanded, splitList(query.fields)) : expanded;
}

function findCollection(name: string): Collection {
  // The own-property check keeps inherited names such as `constructor` from passing as
  // collections.
  const collection = Object.hasOwn(COLLECTIONS, name) ? COLLECTIONS[name] : undefined;
  if (!collection) throw new Refusal(404, 'There is no such list in these books.');
  return collection;
}

function readFilter(collection: Collection, filter = ''): { condition: string; values: string[] } {
  if (!filter) return { condition: '', values: [] };
  // Just one comparison is understood: `invoice_type='SIN'` becomes a WHERE on that column with
  // SIN as its value. Anything else doesn't match, which leaves the field empty, and `column` then
  // refuses it.
  const [, field = '', value = ''] = /^\s*(\w+)\s*=\s*'([^']*)'\s*$/.exec(filter) ?? [];
  return { condition: `WHERE ${column(collection, field)} = ?`, values: [value] };
}

function readSort(collection: Collection, sort = 'created'): string {
  return splitList(sort)
    .map(key => {
      const field = key.replace(/^[-+]/, '');
      const direction = key.startsWith('-') ? 'DESC' : 'ASC';
      // `created` has to be caught before `column`, which would refuse it where the collection has
      // no such field. `-created,name` gives the id descending, then the name ascending.
      return `${field === 'created' ? creationOrder(collection) : column(collection, field)} ${direction}`;
    })
    .join(', ');
}

/** SQL that sorts records by the time at which they were made: ids rise with it. */
function creationOrder({ fields }: Collection): string {
  // A collection without an id, such as `company_info`, falls back on SQLite's own row number.
  return fields.id ? '"id"' : 'rowid';
}

function column({ fields }: Collection, field: string): string {
  if (!Object.hasOwn(fields, field)) throw new Refusal(400, 'This list cannot be read in that way.');
  return quoted(field);
}

function shownRecord({ fields }: Collection, row: BookRecord): BookRecord {
  return Object.fromEntries(
    Object.entries(fields).map(([field, kind]) => {
      const value = row[field];
      // A null becomes an empty string, except in a JSON column, where it is parsed as `null` and
      // stays null.
      return [field, kind === 'json' ? JSON.parse(String(value)) : (value ?? '')];
    }),
  );
}

function expandRecords(
  database: BooksDatabase,
  { expands = {} }: Collection,
  records: BookRecord[],
  field: string,
): BookRecord[] {
  const target = Object.hasOwn(expands, field) ? expands[field] : undefined;
  if (!target) throw new Refusal(400, 'This list cannot be read in that way.');
  // The whole target list is read once and looked up by id, instead of one query for each record.
  const targets = new Map(listRecords(database, target, { perPage: -1 }).map(record => [record.id, record]));
  return records.map(record => {
    const found = targets.get(record[field]);
    // A record that points at nothing gets an empty `expand`, so the key is there either way.
    return { ...record, expand: found ? { [field]: found } : {} };
  });
}

function pickFields(records: BookRecord[], fields: string[]): BookRecord[] {
  return records.map(record =>
    Object.fromEntries(fields.flatMap(field => (field in record ? [[field, record[field]]] : []))),
  );
}

function splitList(text: string): string[] {
  return text.split(',').map(part => part.trim());
}

/**
 * Quotes within the name are not escaped, so pass only names that were found in `COLLECTIONS`.
 */
function quoted(name: string): string {
  return `"${name}"`;
}
