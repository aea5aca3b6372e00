import { followLastYear } from '@zarvo/native-contract/books/next-year/last-year';
import { type BooksDatabase, row, rows, tuples, value, values } from '@zarvo/service/database';
import { companyValue } from '../company-value';
import { findBatch, type ItemBatch } from '../documents/item-batch';
import type { Change, ChangeNote, Row } from '../writing/change';

/** Tables that go over whole, with their ids. */
export const CARRIED_TABLES = [
  'account_types',
  'account_groups',
  // Addresses go before the accounts: each that came after its account would be looked for in all of them.
  'accounts_addresses',
  'accounts_master',
  'item_categories',
  'item_companies',
  'technical_names',
  'packings',
  'stock_groups',
  'stock',
  'supplier_items',
  'godowns',
  'gst_rates',
  'gst_accounts',
  'transaction_types',
  'accounting_transaction_types',
  'document_series',
  'footer_messages',
  'footer_message_series',
  'company_info',
  'places',
  'reference_options',
  'settings',
  'company_databases',
  'consolidated_accounts',
  'consolidated_account_members',
] as const;

/**
 * Tables whose records belong to their year. Of some the new year gets what is still open, or begins with their last
 * figures.
 */
export const YEARS_OWN_TABLES = [
  'invoice_master',
  'invoice_items',
  'invoice_party_details',
  'invoice_goods_allocations',
  'irn_details',
  'altered_invoices',
  'journal_master',
  'ledger',
  'issued_cheques',
  'stock_batches',
  'stock_moves',
  'stock_adjustments',
  'inventory_opening_lots',
  'inventory_movements',
  'inventory_stock_allocations',
  'inventory_stock_transfers',
  'entry_drafts',
  'request_log',
  'carried_records',
  'earlier_lines',
  'ledger_months',
  'ledger_days',
  'series_documents',
  'item_lines',
] as const;

/** What a record says of its year alone, and how it begins the next one. */
const YEARS_OWN_FIELDS: Readonly<Record<string, Row>> = { stock: { opening_gst_rate: null } };

export function carryTables(change: Change, old: BooksDatabase): void {
  for (const table of CARRIED_TABLES) {
    for (const record of rows<Row>(old, `SELECT * FROM ${table}`)) insertCarried(change, table, record);
  }
  // This record is the company itself, as its bills name it.
  carryRecord(change, old, 'invoice_party_details', companyValue(old, 'self_details_id'));
}

/**
 * What users tell the records of a list by. What agrees in it was entered in both years, and is one record in the new
 * one.
 */
const TOLD_BY: Readonly<Record<string, readonly string[]>> = {
  item_categories: ['name'],
  item_companies: ['name'],
  technical_names: ['name'],
  packings: ['label', 'quantity', 'unit'],
  godowns: ['name'],
  stock_groups: ['name', 'company', 'category', 'gst_rate'],
};

/** Finds a record of the old year in the new one: by its id, or as what was entered there, too. */
function findCarried(
  database: BooksDatabase,
  old: BooksDatabase,
  table: string,
  record: Row,
): string | undefined {
  if (hasRecord(database, table, record.id)) return String(record.id);
  const columns = TOLD_BY[table];
  if (!columns) return undefined;
  const isSame = columns.map(column => `${column} IS ? COLLATE NOCASE`).join(' AND ');
  const same = values<string>(
    database,
    `SELECT id FROM ${table} WHERE ${isSame} ORDER BY id`,
    ...columns.map(column => record[column]),
  );
  // What the old year has beside this record is another one, though both have one name.
  return same.find(id => !hasRecord(old, table, id));
}

export function hasRecord(database: BooksDatabase, table: string, id: unknown): boolean {
  return row(database, `SELECT 1 FROM ${table} WHERE id = ?`, id) !== undefined;
}

/** The new year's id of a godown of the old one, which need not have come over. */
export function godownOfNewYear(database: BooksDatabase, old: BooksDatabase, id: string): string {
  const godown = row<Row>(old, 'SELECT * FROM godowns WHERE id = ?', id);
  return (godown && findCarried(database, old, 'godowns', godown)) ?? id;
}

/**
 * Brings one record over under its id, and whatever it points at, unless they are there. References are checked when
 * all is done: an account and its first address point at each other.
 */
export function carryRecord(change: Change, old: BooksDatabase, table: string, id: string): void {
  carryMissing(change, old, table, id, new Set());
}

/** Answers the id that the record has in the new year. */
function carryMissing(
  change: Change,
  old: BooksDatabase,
  table: string,
  id: string,
  underWay: Set<string>,
): string {
  if (underWay.has(id) || hasRecord(change.database, table, id)) return id;
  const record = row<Row>(old, `SELECT * FROM ${table} WHERE id = ?`, id);
  if (!record) return id;
  underWay.add(id);
  for (const [column, target] of tuples<[column: string, target: string]>(
    old,
    'SELECT "from", "table" FROM pragma_foreign_key_list(?)',
    table,
  )) {
    const pointedAt = record[column];
    if (typeof pointedAt === 'string') {
      record[column] = carryMissing(change, old, target, pointedAt, underWay);
    }
  }
  const known = findCarried(change.database, old, table, record);
  if (known === undefined) insertCarried(change, table, record);
  return known ?? id;
}

function insertCarried(change: Change, table: string, record: Row): void {
  change.insert(table, { ...record, ...YEARS_OWN_FIELDS[table] });
}

/**
 * Finds a batch of the old year in the new one, or brings it over: the new year may have got the same batch of its item
 * from a bill of its own.
 */
export function carryBatch(change: Change, old: BooksDatabase, id: string, item: string): string {
  const batch = row<ItemBatch>(
    old,
    `SELECT id, number, manufacturing_date AS manufactured, expiry_date AS expiry
     FROM stock_batches WHERE id = ?`,
    id,
  );
  const known = batch && findBatch(change.database, item, batch);
  if (known) return known.id;
  const owner = value(change.database, 'SELECT item FROM stock_batches WHERE id = ?', id);
  if (owner === item) return id;
  const { number = '', manufactured = '', expiry = '' } = batch ?? {};
  return change.insert('stock_batches', {
    // The batch keeps its id, unless another item has it here: an item that one of the years has merged took its
    // batches along, under their ids.
    ...(owner === undefined && { id }),
    item,
    number,
    manufacturing_date: manufactured,
    expiry_date: expiry,
  });
}

export function goneNotice(name: string): string {
  return `${name} is not in the old year any more, and opens with nothing. If it was merged or deleted there, do the same in the new one.`;
}

/** The ids of what somebody has deleted or merged into another record. */
export function deletedRecords(database: BooksDatabase, table: string): Set<string> {
  return loggedRecords(database, table, 'deleted');
}

/** What somebody did to records of a table here: what follows last year's books is no decision of his. */
export function loggedRecords(database: BooksDatabase, table: string, op: ChangeNote['op']): Set<string> {
  return new Set(
    values<string>(
      database,
      `SELECT record.value FROM request_log, json_each(changes) change, json_each(change.value, '$.ids') record
       WHERE outcome = 'done' AND request_log.path <> @following AND instr(changes, @quoted) > 0
         AND change.value ->> 'op' = @op AND change.value ->> 'table' = @table`,
      { quoted: `"${op}"`, op, table, following: followLastYear.path },
    ),
  );
}
