import { type BooksDatabase, rows, tuples } from '@zarvo/service/database';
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

export function readSupplier(database: BooksDatabase, gstin: string): Supplier {
  const wanted = cleanGstin(gstin);
  if (!wanted) return { ties: [], billed: new Map() };
  const lastYears = fromLastYear(database, books => billedProducts(books, wanted)).found;
  const billed = new Map<string, number>();
  for (const [product, count] of [...lastYears, ...billedProducts(database, wanted)]) {
    billed.set(product, (billed.get(product) ?? 0) + count);
  }
  return { ties: readTies(database, wanted), billed };
}

export function readTies(database: BooksDatabase, gstin: string): ItemTie[] {
  return rows<ItemTie>(
    database,
    'SELECT item, printed_name AS name, printed_code AS code FROM supplier_items WHERE supplier_gstin = ?',
    gstin,
  );
}

/** A shop may keep several accounts for one supplier. */
function billedProducts(database: BooksDatabase, gstin: string): [product: string, count: number][] {
  return tuples<[string, number]>(
    database,
    `SELECT line.product_id, count(*) FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id
     WHERE bill.party_account IN (SELECT account FROM accounts_addresses WHERE upper(trim(gstin)) = ?)
       AND bill.invoice_type = 'PIN'
       AND line.product_id IS NOT NULL
     GROUP BY line.product_id`,
    gstin,
  );
}

/** Names and codes are compared by their letters and digits: no two readings of a bill agree on the rest. */
export function printedKey(text: string): string {
  return text.toUpperCase().replace(/[^\p{L}\p{N}]+/gu, '');
}
