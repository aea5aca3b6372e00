import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { INVOICE_TYPES } from '../schema/document-tables';
import type { AccountStatement } from './account-rows';
import { billLines } from './bill-lines';
import { keptFigure } from './kept-figures';
import { type OwedSide, type Settlement, settle } from './settle';

/** Paise by item category. What belongs to none stands under "": the opening, what settles it, and advances. */
export type Shares = Map<string, number>;

interface SharedRow {
  entry: number;
  position: number;
  debit: number;
  credit: number;
}

/** What is still open of a posting, with what is owed as the debit. */
interface OpenPosting<Row> {
  row: Row;
  debit: number;
  credit: number;
  unsettled: Shares;
}

interface DividedStatement<Row> {
  statement: AccountStatement<Row>;
  shares: ReadonlyMap<Row, Shares>;
  /** What used up the opening, by the categories of the postings that did. */
  settledOpening: Shares;
}

/** From so many ledgers on, reading the whole books is quicker than looking up the documents of each. */
const MANY_LEDGERS = 200;

/**
 * Divides each posting of these ledgers by item category, one ledger after the other. A bill falls to the categories of
 * its lines; a payment that names none, to those of the bills that it settles, whoever of the two has paid. Bills from before the statement are its
 * opening, and what settles them belongs to no category. The shares of a posting add up to it, and those of a bill's
 * payments to the bill's.
 */
export function* categoryShares<Row extends SharedRow>(
  database: BooksDatabase,
  statements: readonly AccountStatement<Row>[],
  side: OwedSide,
): Generator<DividedStatement<Row>> {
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
    const isMoney = ({ entry }: Row) => !documents.has(entry);
    for (const row of statement.rows) {
      const amount = row.debit + row.credit;
      const category = vouchers.get(row.entry)?.get(row.position) ?? plain.get(row.entry);
      const lines = documents.get(row.entry);
      if (category) shares.set(row, new Map([[category, amount]]));
      else if (lines?.size) shares.set(row, drawn(new Map(lines), amount));
    }
    const isDivided = shares.size === statement.rows.length && statement.opening === 0;
    const settledOpening = isDivided ? new Map() : shareSettlements(shares, isMoney, statement, side);
    yield { statement, shares, settledOpening };
  }
}

/**
 * A customer's own bills and returns are what the shop owes him: what it pays settles these first. What is left of them
 * settles his debts of their category and then the opening. Only his money settles all other debts, the oldest first. In
 * a supplier's ledger the sides change places. Answers what settled the opening.
 */
function shareSettlements<Row extends SharedRow>(
  shares: Map<Row, Shares>,
  isMoney: (row: Row) => boolean,
  statement: AccountStatement<Row>,
  side: OwedSide,
): Shares {
  const sign = side === 'debit' ? 1 : -1;
  const claims: OpenPosting<Row>[] = [];
  const paidOut: OpenPosting<Row>[] = [];
  const others: OpenPosting<Row>[] = [];
  for (const row of statement.rows) {
    const amount = sign * (row.debit - row.credit);
    const parts = shares.get(row);
    const unsettled = new Map(parts ?? [['', Math.abs(amount)]]);
    const posting = { row, debit: Math.max(amount, 0), credit: Math.max(-amount, 0), unsettled };
    if (parts && amount < 0) claims.push(posting);
    else others.push(posting);
    if (parts || amount < 0) continue;
    if (isMoney(row)) paidOut.push(posting);
    else shares.set(row, new Map(unsettled));
  }

  const settledOpening: Shares = new Map();
  const add = (payment: OpenPosting<Row> | null, parts: Iterable<[string, number]>) => {
    if (payment) shares.set(payment.row, addShares(shares.get(payment.row) ?? new Map(), parts));
    else addShares(settledOpening, parts);
  };
  const shareBills = ({ owed }: Settlement<OpenPosting<Row>>) => {
    for (const { row: bill, settledBy } of owed) {
      for (const { row: payment, amount } of settledBy) {
        add(payment, bill ? drawn(bill.unsettled, amount) : [['', amount]]);
        if (!bill) add(null, [['', amount]]);
      }
    }
  };

  let opening = sign * statement.opening;
  const payout = settle({ opening: Math.min(opening, 0), rows: [...claims, ...paidOut] }, 'credit');
  shareBills(payout);
  opening += settledOpening.get('') ?? 0;
  // What the shop has paid beyond that, the party owes.
  const lent = new Map(payout.advances.map(({ row, amount }) => [row, amount]));
  for (const posting of paidOut) {
    posting.debit = lent.get(posting) ?? 0;
    posting.unsettled = new Map([['', posting.debit]]);
    add(posting, posting.unsettled);
  }

  const left: Shares = new Map();
  for (const { unsettled } of claims) addShares(left, unsettled);
  for (const posting of others) {
    if (!posting.debit) continue;
    posting.unsettled = withoutPaid(posting.unsettled, left);
    posting.debit = sumOf(posting.unsettled);
  }
  for (const [category, amount] of left) {
    const part = Math.min(amount, Math.max(opening, 0));
    opening -= part;
    addShares(settledOpening, [[category, part]]);
  }

  const settlement = settle({ opening, rows: others }, 'debit');
  shareBills(settlement);
  for (const { row: payment, amount } of settlement.advances) if (payment) add(payment, [['', amount]]);
  return settledOpening;
}

function addShares(to: Shares, parts: Iterable<[category: string, amount: number]>): Shares {
  for (const [category, amount] of parts) to.set(category, (to.get(category) ?? 0) + amount);
  return to;
}

/** What is left of a bill after what was paid for its categories, which it takes out of there. */
function withoutPaid(bill: Shares, paid: Shares): Shares {
  const left: Shares = new Map();
  for (const [category, amount] of bill) {
    const part = Math.min(Math.max(amount, 0), paid.get(category) ?? 0);
    if (part) paid.set(category, (paid.get(category) ?? 0) - part);
    left.set(category, amount - part);
  }
  return left;
}

const sumOf = (shares: Shares) => [...shares.values()].reduce((sum, amount) => sum + amount, 0);

/** Takes an amount out of these in proportion to them: to the paisa, and from none more than it has. */
function drawn(from: Shares, amount: number): Shares {
  const parts: Shares = new Map();
  let left = amount;
  let total = sumOf(from);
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

/** What the goods of these documents come to by category; charges go with the largest. Some have no category. */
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
    else documents.set(entry, new Map());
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
