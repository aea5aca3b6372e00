import type { PartLedger } from '@zarvo/native-contract/books/reports/ledgers/part-ledgers';
import { type BooksDatabase, values } from '@zarvo/service/database';
import type { AccountRow } from '../../figures/account-rows';
import type { Period } from '../../figures/year-bounds';
import { ledgerOf, ledgerTotals, withBalance } from './ledger-entry';

interface DayLine {
  date: string;
  type: string;
  reference: string;
  text: string;
  debit: number;
  credit: number;
  balance: number;
}

/** A sales account as each day's cash and credit sales, with everything else one by one; another day by day. */
export function salesLedger(database: BooksDatabase, period: Period, account: string): PartLedger {
  const { name, type, statement } = ledgerOf(database, account, period);
  const lines =
    type === 'Sales'
      ? salesLines(database, period, statement.rows)
      : dayLines(statement.rows, '', () => 'Day total');
  let balance = statement.opening;
  for (const line of lines) {
    balance += line.debit - line.credit;
    line.balance = balance;
  }
  return {
    ...ledgerTotals(name, statement),
    entries: lines.map(line => {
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

/** What was paid at once, in whichever way, counts as cash. */
function salesLines(database: BooksDatabase, period: Period, rows: readonly AccountRow[]): DayLine[] {
  const onCredit = new Set(
    values<string>(
      database,
      `SELECT id FROM invoice_master
       WHERE invoice_type = 'SIN' AND date BETWEEN @start AND @end AND payment_mode = 'credit'`,
      { ...period },
    ),
  );
  return dayLines(rows, 'SIN', row => {
    if (row.document_type !== 'SIN' || !row.invoice) return null;
    return onCredit.has(row.invoice) ? 'Credit sales' : 'Cash sales';
  });
}

/** The postings of a day that `sumOf` gives the same text are one line; null keeps one by itself. */
function dayLines(
  rows: readonly AccountRow[],
  sumType: string,
  sumOf: (row: AccountRow) => string | null,
): DayLine[] {
  const lines = new Map<string, DayLine>();
  for (const row of rows) {
    const text = sumOf(row);
    const key = text === null ? row.id : `${row.date} ${text}`;
    const line = lines.get(key);
    if (line) {
      line.debit += row.debit;
      line.credit += row.credit;
    } else {
      const own = {
        type: row.document_type,
        reference: row.book_reference,
        text: row.narration || row.particulars,
      };
      lines.set(key, {
        date: row.date,
        ...(text === null ? own : { type: sumType, reference: '', text }),
        debit: row.debit,
        credit: row.credit,
        balance: 0,
      });
    }
  }
  return [...lines.values()];
}
