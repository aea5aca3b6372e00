import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { INVOICE_TYPES } from '../schema/document-tables';
import type { AccountStatement } from './account-rows';
import { billLines } from './bill-lines';
import { keptFigure } from './kept-figures';
import { type OwedSide, settle } from './settle';

/** Paise by item category. What belongs to none stands under "": the opening, what settles it, and advances. */
export type Shares = Map<string, number>;

interface SharedRow {
  entry: number;
  position: number;
  debit: number;
  credit: number;
}

/** From so many ledgers on, reading the whole books is quicker than looking up the documents of each. */
const MANY_LEDGERS = 200;

/**
 * Divides each posting of these ledgers by item category, one ledger after the other. A bill falls to the categories of
 * its lines; a payment that names none, to those of the bills that it settles. The statements begin with the year,
 * since an old bill may be settled late. The shares of a posting add up to it, and those of a bill's payments to the
 * bill's.
 */
export function* categoryShares<Row extends SharedRow>(
  database: BooksDatabase,
  statements: readonly AccountStatement<Row>[],
  side: OwedSide,
): Generator<[AccountStatement<Row>, ReadonlyMap<Row, Shares>]> {
  const isMany = statements.length > MANY_LEDGERS;
  const vouchers = voucherCategories(database, isMany ? null : statements.map(({ account }) => account));
  const plain = isMany
    ? keptFigure(database, 'documents of one category', () => plainDocuments(database))
    : new Map<number, string | null>();
  const mixed = isMany
    ? [...plain.keys()].filter(entry => !plain.get(entry))
    : statements.flatMap(({ rows }) => rows.map(({ entry }) => entry));
  const documents = documentCategories(database, mixed);
  for (const statement of statements) {
    const shares = new Map<Row, Shares>();
    for (const row of statement.rows) {
      const amount = row.debit + row.credit;
      const category = vouchers.get(row.entry)?.get(row.position) ?? plain.get(row.entry);
      const lines = documents.get(row.entry);
      if (category) shares.set(row, new Map([[category, amount]]));
      else if (lines) shares.set(row, drawn(new Map(lines), amount));
    }
    if (shares.size < statement.rows.length) shareSettlements(shares, statement, side);
    yield [statement, shares];
  }
}

function shareSettlements<Row extends SharedRow>(
  shares: Map<Row, Shares>,
  statement: AccountStatement<Row>,
  side: OwedSide,
): void {
  const { owed, advances } = settle(statement, side);
  const payments = new Map<Row, Shares>();
  const addPayment = (row: Row | null, part: Shares) => {
    if (!row || shares.has(row)) return;
    const payment = payments.get(row) ?? new Map();
    for (const [category, amount] of part) payment.set(category, (payment.get(category) ?? 0) + amount);
    payments.set(row, payment);
  };
  for (const { row: bill, amount, settledBy } of owed) {
    const unsettled: Shares = new Map((bill && shares.get(bill)) ?? [['', amount]]);
    for (const { row, amount } of settledBy) addPayment(row, drawn(unsettled, amount));
    if (bill && !shares.has(bill)) shares.set(bill, new Map([['', amount]]));
  }
  for (const { row, amount } of advances) addPayment(row, new Map([['', amount]]));
  for (const [row, payment] of payments) shares.set(row, payment);
}

/** Takes an amount out of these in proportion to them: to the paisa, and from none more than it has. */
function drawn(from: Shares, amount: number): Shares {
  const parts: Shares = new Map();
  let left = amount;
  let total = [...from.values()].reduce((sum, value) => sum + value, 0);
  let following = from.size;
  for (const [category, value] of from) {
    following--;
    const part = following === 0 || total === 0 ? left : Math.round((value * left) / total);
    if (part !== 0) parts.set(category, part);
    from.set(category, value - part);
    left -= part;
    total -= value;
  }
  return parts;
}

/**
 * The category of each document whose goods are all of one, as most are, and null for those whose lines have to be
 * looked at. The index of items over their bills knows it of the whole books at once.
 */
function plainDocuments(database: BooksDatabase): Map<number, string | null> {
  const entries = (lines: string) =>
    `(SELECT json_group_array(entry) FROM invoice_items CROSS JOIN invoice_master bill ON bill.id = invoice WHERE ${lines})`;
  const found = tuples<[category: string | null, entries: string]>(
    database,
    `SELECT product.category, ${entries('product_id = item.id')}
     FROM stock item JOIN stock_groups product ON product.id = item."group"
     UNION ALL SELECT NULL, ${entries('product_id IS NULL')}`,
  );
  const documents = new Map<number, string | null>();
  for (const [category, list] of found) {
    for (const entry of JSON.parse(list)) {
      const known = documents.get(entry);
      if (known === undefined) documents.set(entry, category);
      else if (known !== category) documents.set(entry, null);
    }
  }
  return documents;
}

/** What the goods of these documents come to by category; charges go with the largest. */
function documentCategories(database: BooksDatabase, entries: readonly number[]): Map<number, Shares> {
  const lines = billLines<{ entry: number; category: string; net: number }>(
    database,
    { types: INVOICE_TYPES },
    `entry, iif(line_type = 'ITEM', coalesce(item_category, ''), '') AS category,
       sum(iif(line_type = 'LESS', -abs(net_amount), net_amount)) AS net`,
    `AND entry IN (SELECT value FROM json_each(@entries))
     GROUP BY entry, category ORDER BY entry, net DESC`,
    { entries: JSON.stringify(entries) },
  );
  const documents = new Map<number, Shares>();
  const others = new Map<number, number>();
  for (const { entry, category, net } of lines) {
    const shares = documents.get(entry);
    if (category === '') others.set(entry, net);
    else if (shares) shares.set(category, net);
    else documents.set(entry, new Map([[category, net]]));
  }
  for (const [entry, net] of others) {
    const shares = documents.get(entry);
    const [largest] = shares ?? [];
    if (largest) shares?.set(largest[0], largest[1] + net);
  }
  return documents;
}

/** What vouchers name, by entry and position; of all accounts without a list of them. */
function voucherCategories(
  database: BooksDatabase,
  accounts: readonly string[] | null,
): Map<number, Map<number, string>> {
  const named = new Map<number, Map<number, string>>();
  const found = tuples<[entry: number, position: number, category: string]>(
    database,
    `SELECT entry, position, category_id FROM ledger
     WHERE category_id IS NOT NULL ${accounts ? 'AND account IN (SELECT value FROM json_each(@accounts))' : ''}`,
    accounts ? { accounts: JSON.stringify(accounts) } : {},
  );
  for (const [entry, position, category] of found) {
    const rows = named.get(entry) ?? new Map();
    named.set(entry, rows.set(position, category));
  }
  return named;
}
