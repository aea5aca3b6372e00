import { gstinProblem } from '@zarvo/bill-model/bill-read/header';
import { type BooksDatabase, rows, tuples, values } from '@zarvo/service/database';
import { cleanGstin } from '@zarvo/values/gstin';
import { fromLastYear } from '../other-books/last-year';
import { asPhotographed } from './name-index';

/** What his bills have called an item, without blanks and signs. */
export interface ItemTie {
  item: string;
  name: string;
  code: string;
}

/** What the books know of whoever sent a bill. */
export interface Supplier {
  ties: ItemTie[];
  /** How many lines of his bills had each item or charge, this year and last. */
  billed: ReadonlyMap<string, number>;
}

/** What a bill says of its supplier. */
export interface PrintedSupplier {
  gstin: string;
  name: string;
}

/** What tells his bills from others: his GSTIN, or his name where none is printed or it was misread. */
export function supplierKey({ gstin, name }: PrintedSupplier): string {
  return gstinProblem(gstin) ? nameKey(name) : cleanGstin(gstin);
}

function nameKey(name: string): string {
  return asPhotographed(printedKey(name));
}

export function readSupplier(database: BooksDatabase, printed: PrintedSupplier): Supplier {
  const key = supplierKey(printed);
  if (!key) return { ties: [], billed: new Map() };
  const lastYears = fromLastYear(database, books => billedProducts(books, key)).found;
  const billed = new Map<string, number>();
  for (const [product, count] of [...lastYears, ...billedProducts(database, key)]) {
    billed.set(product, (billed.get(product) ?? 0) + count);
  }
  return { ties: readTies(database, key), billed };
}

export function readTies(database: BooksDatabase, key: string): ItemTie[] {
  return rows<ItemTie>(
    database,
    'SELECT item, printed_name AS name, printed_code AS code FROM supplier_items WHERE supplier_gstin = ?',
    key,
  );
}

function billedProducts(database: BooksDatabase, key: string): [product: string, count: number][] {
  return tuples<[string, number]>(
    database,
    `SELECT line.product_id, count(*) FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id
     WHERE bill.party_account IN (SELECT value FROM json_each(?))
       AND bill.invoice_type = 'PIN'
       AND line.product_id IS NOT NULL
     GROUP BY line.product_id`,
    JSON.stringify(accountsOf(database, key)),
  );
}

/** A shop may keep several accounts for one supplier. */
function accountsOf(database: BooksDatabase, key: string): string[] {
  const withGstin = values<string>(
    database,
    'SELECT account FROM accounts_addresses WHERE upper(trim(gstin)) = ?',
    key,
  );
  if (withGstin.length) return withGstin;
  const names = tuples<[id: string, ...names: string[]]>(
    database,
    'SELECT id, trade_name, legal_name, display_name FROM accounts_master',
  );
  return names.flatMap(([id, ...called]) => (called.some(name => nameKey(name) === key) ? [id] : []));
}

/** Names and codes are compared by their letters and digits: no two readings of a bill agree on the rest. */
export function printedKey(text: string): string {
  return text.toUpperCase().replace(/[^\p{L}\p{N}]+/gu, '');
}
