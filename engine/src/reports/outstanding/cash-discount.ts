/*
 * Lists the bills of one account with a line for each settlement and the discount it earns by the
 * days it took. settleLedgers matches the debts of the chosen side with what settled them, each
 * match becomes a line, and what is still unpaid gets a line of its own at the end. Amounts are in
 * paise until a line is built.
 */
import {
  type CashDiscountRow,
  cashDiscountSettlementTypes,
} from '@zarvo/native-contract/books/reports/outstanding/cash-discount';
import type { BooksDatabase } from '@zarvo/service/database';
import { daysBetween } from '@zarvo/values/calendar-date';
import { dayRanges, placeOfDays } from '@zarvo/values/day-ranges';
import type { AccountRow } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import { type OpenBill, settleLedgers } from '../../figures/open-bills';
import { type Period, yearBounds } from '../../figures/year-bounds';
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
  // Read from the start of the year even if the period begins later, so that a payment can still
  // be matched with an earlier bill; settleLedgers is told separately where the period begins.
  const wholeYear = { start: yearBounds(database).start, end: period.end };
  const { statement } = ledgerOf(database, account, wholeYear);
  const side = kind === 'customer' ? 'debit' : 'credit';
  const [ledger] = settleLedgers(database, [statement], side, period.start);
  const ranges = dayRanges(buckets);
  const earning: readonly string[] = cashDiscountSettlementTypes[kind];
  return (ledger?.owed ?? []).flatMap(({ since: date, ...bill }) => {
    const { document_type, voucher_reference, book_reference } = bill.row;
    const parts = bill.settledBy.map(({ row, amount }) => {
      const settled = settlement(row, period);
      // An advance was there before its bill.
      const days = Math.max(0, daysBetween(date, settled.settlement_date));
      const earns = !UNDISCOUNTED.includes(document_type) && earning.includes(settled.settlement_type);
      // With boundaries 30 and 60 and discounts 5 and 2.5, a part of 30 paid after 30 days earns
      // 1.5, and a part of 10 paid after 31 days earns 0.25. A range without a percentage earns
      // nothing.
      const discount_percent = earns ? (discounts[placeOfDays(ranges, days)] ?? 0) : 0;
      const discount = rupees(Math.round((amount * discount_percent) / 100));
      return { ...settled, settled: rupees(amount), days, discount_percent, discount, due: 0 };
    });
    const lines = bill.rest > 0 ? [...parts, { ...UNPAID, due: rupees(bill.rest) }] : parts;
    // The amount of the bill stands on its first line alone, so a sum over the column counts it
    // once.
    return lines.map((line, place) => ({
      date,
      invoice_number: voucher_reference || book_reference,
      invoice_amount: place === 0 ? rupees(bill.amount) : 0,
      ...line,
    }));
  });
}

/** Debts that no goods were bought for: what was brought forward, or lent in cash or by bank. */
const UNDISCOUNTED: readonly string[] = ['OB', 'CP', 'BP', 'CR', 'BR'];

const UNPAID = {
  settlement_date: '',
  settlement_type: 'Pend.',
  settled: 0,
  days: 0,
  discount_percent: 0,
  discount: 0,
};

/**
 * A settlement without a row is shown as brought forward, on the first day of the period.
 */
function settlement(row: AccountRow | OpenBill | null, period: Period) {
  return {
    settlement_date: row?.date ?? period.start,
    settlement_type: row?.document_type ?? 'OB',
  };
}
