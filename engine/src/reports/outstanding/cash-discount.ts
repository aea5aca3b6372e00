import {
  type CashDiscountRow,
  cashDiscountSettlementTypes,
} from '@zarvo/native-contract/books/reports/outstanding/cash-discount';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { daysBetween } from '@zarvo/values/calendar-date';
import { dayRanges, placeOfDays } from '@zarvo/values/day-ranges';
import type { AccountRow } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import { type OpenBill, settleLedgers } from '../../figures/open-bills';
import { settle } from '../../figures/settle';
import type { Period } from '../../figures/year-bounds';
import { ledgerOf } from '../ledgers/ledger-entry';

interface Choice {
  kind: 'customer' | 'supplier';
  account: string;
  /** The boundaries between ranges of days. */
  buckets: readonly number[];
  /** A percentage for each range. */
  discounts: readonly number[];
}

/** Each bill with what settled it and how soon, and the discount that a prompt payment earns. */
export function cashDiscount(
  database: BooksDatabase,
  period: Period,
  { kind, account, buckets, discounts }: Choice,
): CashDiscountRow[] {
  const { statement } = ledgerOf(database, account, period);
  const side = kind === 'customer' ? 'debit' : 'credit';
  const billed = { ...statement, rows: withoutPayouts(statement.rows, kind) };
  const [ledger] = settleLedgers(database, [billed], side, period.start);
  const papers = paperDates(database, billed.rows);
  const ranges = dayRanges(buckets);
  const earning: readonly string[] = cashDiscountSettlementTypes[kind];
  return (ledger?.owed ?? []).flatMap(bill => {
    const { document_type, voucher_reference, book_reference } = bill.row;
    const date = ('entry' in bill.row ? papers.get(bill.row.entry) : bill.row.invoice_date) || bill.row.date;
    const parts = bill.settledBy.map(({ row, amount }) => {
      const settled = settlement(row, period);
      // An advance was there before its bill.
      const days = Math.max(0, daysBetween(date, settled.settlement_date));
      const earns = document_type !== 'OB' && earning.includes(settled.settlement_type);
      const discount_percent = earns ? (discounts[placeOfDays(ranges, days)] ?? 0) : 0;
      const discount = rupees(Math.round((amount * discount_percent) / 100));
      return { ...settled, settled: rupees(amount), days, discount_percent, discount, due: 0 };
    });
    const lines = bill.rest > 0 ? [...parts, { ...UNPAID, due: rupees(bill.rest) }] : parts;
    return lines.map((line, place) => ({
      date,
      invoice_number: voucher_reference || book_reference,
      invoice_amount: place === 0 ? rupees(bill.amount) : 0,
      ...line,
    }));
  });
}

/** The money that the shop pays to a customer, and gets back from a supplier. */
const PAYOUTS: Record<Choice['kind'], readonly string[]> = { customer: ['CP', 'BP'], supplier: ['CR', 'BR'] };

/** What was paid out settles the party's own bills and returns: it is no bill, and they settle none with that part. */
function withoutPayouts(rows: readonly AccountRow[], kind: Choice['kind']): AccountRow[] {
  const [owed, owing] = kind === 'customer' ? (['debit', 'credit'] as const) : (['credit', 'debit'] as const);
  const isPayout = (row: AccountRow) => row[owed] > 0 && PAYOUTS[kind].includes(row.document_type);
  const isClaim = (row: AccountRow) => row[owing] > 0 && row.invoice !== null;
  const settlement = settle({ opening: 0, rows: rows.filter(row => isPayout(row) || isClaim(row)) }, owing);
  const left = new Map<AccountRow | null, number>([
    ...settlement.owed.map(({ row, rest }) => [row, rest] as const),
    ...settlement.advances.map(({ row, amount }) => [row, amount] as const),
  ]);
  return rows.flatMap(row => {
    if (isPayout(row)) return left.has(row) ? { ...row, [owed]: left.get(row) } : [];
    return isClaim(row) ? { ...row, [owing]: left.get(row) ?? 0 } : row;
  });
}

/** The dates on the bills themselves: a supplier's goods come days after his. */
function paperDates(database: BooksDatabase, rows: readonly AccountRow[]): Map<number, string> {
  const entries = JSON.stringify(rows.flatMap(({ invoice, entry }) => (invoice ? entry : [])));
  return new Map(
    tuples<[entry: number, date: string]>(
      database,
      'SELECT entry, invoice_date FROM invoice_master WHERE entry IN (SELECT value FROM json_each(?))',
      entries,
    ),
  );
}

const UNPAID = {
  settlement_date: '',
  settlement_type: 'Pend.',
  settled: 0,
  days: 0,
  discount_percent: 0,
  discount: 0,
};

function settlement(row: AccountRow | OpenBill | null, period: Period) {
  return {
    settlement_date: row?.date ?? period.start,
    settlement_type: row?.document_type ?? 'OB',
  };
}
