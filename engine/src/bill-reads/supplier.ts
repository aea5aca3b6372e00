import { type BooksDatabase, rows, tuples, values } from '@zarvo/service/database';
import { cleanGstin } from '@zarvo/values/gstin';
import { fromLastYear } from '../last-year';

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

/** Accounts with the GSTIN: a shop may keep several for one supplier. */
export function suppliersOf(database: BooksDatabase, gstin: string): string[] {
  const wanted = cleanGstin(gstin);
  if (!wanted) return [];
  return values<string>(
    database,
    'SELECT DISTINCT account FROM accounts_addresses WHERE upper(trim(gstin)) = ? ORDER BY account',
    wanted,
  );
}

export function readSupplier(database: BooksDatabase, gstin: string): Supplier {
  const accounts = JSON.stringify(suppliersOf(database, gstin));
  if (accounts === '[]') return { ties: [], billed: new Map() };
  const lastYears = fromLastYear(database, books => billedProducts(books, accounts)).found;
  const billed = new Map<string, number>();
  for (const [product, count] of [...lastYears, ...billedProducts(database, accounts)]) {
    billed.set(product, (billed.get(product) ?? 0) + count);
  }
  return { ties: readTies(database, accounts), billed };
}

export function readTies(database: BooksDatabase, accounts: string): ItemTie[] {
  return rows<ItemTie>(
    database,
    `SELECT item, printed_name AS name, printed_code AS code FROM supplier_items
     WHERE supplier IN (SELECT value FROM json_each(?))`,
    accounts,
  );
}

function billedProducts(database: BooksDatabase, accounts: string): [product: string, count: number][] {
  return tuples<[string, number]>(
    database,
    `SELECT line.product_id, count(*) FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id
     WHERE bill.party_account IN (SELECT value FROM json_each(?)) AND bill.invoice_type = 'PIN'
       AND line.product_id IS NOT NULL
     GROUP BY line.product_id`,
    accounts,
  );
}

/** Names and codes are compared by their letters and digits: no two readings of a bill agree on the rest. */
export function printedKey(text: string): string {
  return text.toUpperCase().replace(/[^\p{L}\p{N}]+/gu, '');
}
