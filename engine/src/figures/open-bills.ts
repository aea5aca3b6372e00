import { OPENED_AGAIN } from '@zarvo/native-contract/books/reports/outstanding/cash-discount';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { compareCodeOrder } from '@zarvo/values/text-order';
import type { InvoiceType } from '../schema/invoice-type';
import type { AccountMove, AccountStatement, LedgerEntry } from './account-rows';
import { moneyMoves, postingKey } from './money-moves';
import { withoutPayouts } from './payouts';
import { type OwedItem, type OwedSide, settle } from './settle';
import { yearBounds } from './year-bounds';

/** What an earlier year left unpaid of a posting, in paise. */
export interface OpenBill
  extends Pick<LedgerEntry, 'date' | 'debit' | 'credit' | 'voucher_reference' | 'book_reference'> {
  /** "OB" for what no document explains. */
  document_type: LedgerEntry['document_type'] | 'OB';
  /** Empty but for bills and notes. */
  invoice_date: string;
  due_date: string;
}

/** Under this name the books keep the bills that each account was carried over with. */
export const OPEN_BILLS = 'open bills';

interface SettledLedger<Row> {
  statement: AccountStatement<Row>;
  /** Oldest first. */
  owed: (OwedItem<Row | OpenBill> & {
    row: Row | OpenBill;
    /** The day from which it ages: that on the paper, since a supplier's goods come days after his bill. */
    since: string;
  })[];
}

/**
 * Settles ledgers that begin with the year, where the bills behind an opening stand for it. What the shop has paid a
 * customer, or a supplier has paid back, settles nothing but what was owed to them: see `withoutPayouts`. What the ledger
 * says is owed before `from` is one debt of that day.
 */
export function settleLedgers<Row extends AccountMove>(
  database: BooksDatabase,
  statements: readonly AccountStatement<Row>[],
  side: OwedSide,
  from = '',
): SettledLedger<Row>[] {
  const before = openBills(database, statements, side);
  const accounts = statements.map(({ account }) => account);
  const moves = moneyMoves(database, accounts, side);
  const papers = datesOnPaper(database, side);
  const sinceOf = (row: Row | OpenBill) =>
    'entry' in row ? (papers.get(row.entry) ?? row.date) : dateOnPaper(row);
  const isCut = from > yearBounds(database).start;
  return statements.map(statement => {
    const { account, opening, rows } = statement;
    const bills = before.get(account);
    const all = bills ? { opening: 0, rows: [...bills, ...rows] } : { opening, rows };
    const own = moves.get(account);
    const billed = own
      ? withoutPayouts(all, side, row => ('entry' in row ? own.get(postingKey(row)) : undefined))
      : all;
    const { owed } = settle<Row | OpenBill>(isCut ? cutAt(from, all, billed, side) : billed, side);
    return {
      statement,
      owed: owed.flatMap(({ row, ...item }) => (row ? { row, since: sinceOf(row), ...item } : [])),
    };
  });
}

interface Ledger<Row> {
  opening: number;
  rows: readonly (Row | OpenBill)[];
}

/**
 * Begins a ledger on a day with what is owed by it then. A payout from that day on may have opened bills again that were
 * settled before: for what is owed beyond the ledger's balance, the oldest ones that are open then come first.
 */
function cutAt<Row extends AccountMove>(
  day: string,
  all: Ledger<Row>,
  billed: Ledger<Row>,
  side: OwedSide,
): Ledger<Row> {
  const before = ({ opening, rows }: Ledger<Row>) => ({
    opening,
    rows: rows.filter(({ date }) => date < day),
  });
  const later = billed.rows.filter(({ date }) => date >= day);
  const owed = owedOf(before(billed), side);
  if (owed <= 0) return { opening: side === 'debit' ? owed : -owed, rows: later };
  const byLedger = Math.max(0, owedOf(before(all), side));
  const opening = byLedger ? [{ ...UNEXPLAINED, date: day, [side]: byLedger }] : [];
  return { opening: 0, rows: [...oldestOpen(before(billed), side, owed - byLedger), ...opening, ...later] };
}

function owedOf({ opening, rows }: Ledger<AccountMove>, side: OwedSide): number {
  const balance = rows.reduce((sum, { debit, credit }) => sum + debit - credit, opening);
  return side === 'debit' ? balance : -balance;
}

function oldestOpen<Row extends AccountMove>(
  ledger: Ledger<Row>,
  side: OwedSide,
  paise: number,
): (Row | OpenBill)[] {
  let left = paise;
  return settle<Row | OpenBill>(ledger, side).owed.flatMap(({ row, rest }) => {
    const open = Math.min(rest, left);
    left -= open;
    if (!row || !open) return [];
    const bill = { ...row, debit: 0, credit: 0, [side]: open };
    const isUnexplained = 'document_type' in row && row.document_type === UNEXPLAINED.document_type;
    return isUnexplained ? { ...bill, voucher_reference: OPENED_AGAIN } : bill;
  });
}

/** What a party writes itself; a return that it makes names the shop's bill and its day in place of its own. */
const PARTY_PAPERS: Record<OwedSide, readonly InvoiceType[]> = {
  debit: ['CNR'],
  credit: ['PIN', 'OPN', 'DNR'],
};

function dateOnPaper({ date, document_type, invoice_date }: OpenBill): string {
  const isPartys = [...PARTY_PAPERS.debit, ...PARTY_PAPERS.credit].some(type => type === document_type);
  return (isPartys && invoice_date) || date;
}

/** By entry, where it isn't the day on which the books took the paper. A note outside GST is a voucher. */
function datesOnPaper(database: BooksDatabase, side: OwedSide): ReadonlyMap<number, string> {
  return new Map(
    tuples<[entry: number, date: string]>(
      database,
      `SELECT entry, invoice_date FROM invoice_master
       WHERE invoice_type IN (SELECT value FROM json_each(@papers)) AND invoice_date <> date
       UNION ALL
       SELECT entry, external_reference_date FROM journal_master INDEXED BY vouchers_by_number
       WHERE invoice IS NULL AND adjustment_type IN (SELECT value FROM json_each(@papers))
         AND external_reference_date NOT IN ('', date)`,
      { papers: JSON.stringify(PARTY_PAPERS[side]) },
    ),
  );
}

/**
 * The unpaid bills behind the openings of those accounts that owe on this side, oldest first; they add up to these. What
 * no bill explains is as old as the year.
 */
export function openBills(
  database: BooksDatabase,
  openings: readonly Pick<AccountStatement, 'account' | 'opening'>[],
  side: OwedSide,
): ReadonlyMap<string, OpenBill[]> {
  const owed = new Map(
    openings.flatMap(({ account, opening }) => {
      const amount = side === 'debit' ? opening : -opening;
      return amount > 0 ? [[account, amount]] : [];
    }),
  );
  const { start } = yearBounds(database);
  const carried = carriedBills(database, [...owed.keys()]);
  return new Map(
    [...owed].map(([account, amount]) => {
      const bills = (carried.get(account) ?? [])
        .filter(bill => bill[side] > 0)
        .sort((a, b) => compareCodeOrder(a.date, b.date));
      return [account, addingUpTo(amount, bills, side, start)];
    }),
  );
}

function carriedBills(database: BooksDatabase, accounts: readonly string[]): Map<string, OpenBill[]> {
  const bills = new Map<string, OpenBill[]>();
  for (const [account, closed] of tuples<[account: string, closed: string]>(
    database,
    `SELECT account, closed FROM carried_records
     WHERE kind = '${OPEN_BILLS}' AND account IN (SELECT value FROM json_each(?))`,
    JSON.stringify(accounts),
  )) {
    // One that was merged into another has brought its own.
    bills.set(account, [...(bills.get(account) ?? []), ...JSON.parse(closed)]);
  }
  return bills;
}

/** What an opening was lowered by since, by hand or by a merge, settles its oldest bills. */
function addingUpTo(owed: number, bills: readonly OpenBill[], side: OwedSide, start: string): OpenBill[] {
  let beyond = bills.reduce((sum, bill) => sum + bill[side], -owed);
  if (beyond < 0) return [...bills, { ...UNEXPLAINED, date: start, [side]: -beyond }];
  const left = bills.map(bill => {
    const settled = Math.min(bill[side], beyond);
    beyond -= settled;
    return { ...bill, [side]: bill[side] - settled };
  });
  return left.filter(bill => bill[side] > 0);
}

const UNEXPLAINED: OpenBill = {
  date: '',
  debit: 0,
  credit: 0,
  document_type: 'OB',
  voucher_reference: 'Op.Balance',
  book_reference: '',
  invoice_date: '',
  due_date: '',
};
