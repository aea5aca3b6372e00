/*
 * Condenses the postings of one account into fewer lines with a running balance. The moves are
 * read once, for the account's totals as well as for the lines of each day. Balances are filled in
 * last, because they run from the opening through the lines in their final order.
 */
import type { PartLedger } from '@zarvo/native-contract/books/reports/ledgers/part-ledgers';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { compareCodeOrder } from '@zarvo/values/text-order';
import { type AccountMove, accountMoves, accountRows } from '../../figures/account-rows';
import type { Period } from '../../figures/year-bounds';
import { ledgerTotals, namedLedger, withBalance } from './ledger-entry';

/** Stands where its first posting does. */
interface DayLine extends AccountMove {
  type: string;
  reference: string;
  text: string;
  balance: number;
}

/** A sales account as each day's cash and credit sales, with everything else one by one; another day by day. */
export function salesLedger(database: BooksDatabase, period: Period, account: string): PartLedger {
  const moves = accountMoves(database, [account], period);
  const { name, type, statement } = namedLedger(database, account, moves);
  const lines =
    type === 'Sales'
      ? salesLines(database, period, account, statement.rows)
      : dayLines(statement.rows, '', () => 'Day total');
  // Single postings bring a balance that was reckoned without the summed sales; this loop replaces
  // it.
  let balance = statement.opening;
  for (const line of lines) {
    balance += line.debit - line.credit;
    line.balance = balance;
  }
  return {
    ...ledgerTotals(name, statement),
    entries: lines.map(line => {
      // A line may stand for many postings, so it leads to no single document.
      const entry = {
        date: line.date,
        voucher_type: line.type,
        invoice_no: line.reference,
        voucher_reference: line.reference,
        particulars: line.text,
        narration: line.text,
        invoice_id: '',
        cash_book_id: '',
      };
      return withBalance(entry, line);
    }),
  };
}

/**
 * Both queries below share this condition, so that a sale summed by day isn't listed among the
 * single postings, too.
 */
const SALES = "FROM invoice_master WHERE invoice_type = 'SIN' AND date BETWEEN @start AND @end";

/** What was paid at once, in whichever way, counts as cash. */
function salesLines(
  database: BooksDatabase,
  period: Period,
  account: string,
  moves: readonly AccountMove[],
): DayLine[] {
  // Without GROUP BY the aggregates give one row of two columns, which `flat` lays out as the two
  // lists.
  const [onCredit = '[]', paid = '[]'] = tuples<string[]>(
    database,
    `SELECT json_group_array(entry) FILTER (WHERE payment_mode = 'credit'),
       json_group_array(entry) FILTER (WHERE payment_mode <> 'credit') ${SALES}`,
    { ...period },
  ).flat();
  // Entries that aren't in here get no text, and `dayLines` leaves them to the query of the
  // others.
  const sales = new Map<number, string>();
  for (const entry of JSON.parse(paid)) sales.set(entry, 'Cash sales');
  for (const entry of JSON.parse(onCredit)) sales.set(entry, 'Credit sales');
  const others = accountRows(database, [account], period, {
    documents: `voucher.entry NOT IN (SELECT entry ${SALES})`,
  });
  const single = others.flatMap(({ rows }) =>
    rows.map(row => ({
      ...row,
      type: row.document_type,
      reference: row.book_reference,
      text: row.narration || row.particulars,
    })),
  );
  // Summed lines take the place of their first posting among the single ones: by date, then entry,
  // then position.
  return [...dayLines(moves, 'SIN', ({ entry }) => sales.get(entry)), ...single].sort(
    (a, b) => compareCodeOrder(a.date, b.date) || a.entry - b.entry || a.position - b.position,
  );
}

/** The postings of a day that `sumOf` gives the same text are one line; those without a text are left out. */
function dayLines(
  moves: readonly AccountMove[],
  type: string,
  sumOf: (move: AccountMove) => string | undefined,
): DayLine[] {
  const lines = new Map<string, DayLine>();
  for (const move of moves) {
    const text = sumOf(move);
    if (text === undefined) continue;
    // Cash and credit sales of one day differ in text and so stay two lines.
    const key = `${move.date} ${text}`;
    const line = lines.get(key);
    if (line) {
      line.debit += move.debit;
      line.credit += move.credit;
    } else {
      // A copy, so that adding to the line leaves the statement's own moves as they were. Credits
      // of 100 and 200 paise on one day end as one line of 300.
      lines.set(key, { ...move, type, reference: '', text, balance: 0 });
    }
  }
  return [...lines.values()];
}
