/*
 * Turns the answer on a cash account into the rows and totals of the breakup, by day or by month.
 * Both kinds of row go through the same helper, and the rows' balances and the overall ones get
 * their sign in balancesOf. A row also carries its first and last day, with which the screen opens
 * the cash book.
 */
import type {
  CashBalanceBreakup,
  CashMovement,
} from '@zarvo/native-contract/books/reports/money/cash-balance-breakup';
import { formatDate } from '@zarvo/values/format';
import { monthName, monthPeriodWithin } from '@zarvo/values/months';
import { plainView, type ReportModelResult } from '~/kit/report/report-view';
import { signedBalance } from '../../ledgers/ledger-answers';
import type { CashBreakupSearch } from './route';

/** The cash of a day or month; balances are above zero in debit. */
export interface BreakupRow {
  kind: 'line';
  id: string;
  name: string;
  /** The first day that the row tells of. */
  from: string;
  /**
   * The last day, itself included; for a day it equals from.
   */
  to: string;
  opening: number;
  receipts: number;
  payments: number;
  closing: number;
}

export function readCashBalanceBreakup(
  answer: CashBalanceBreakup | undefined,
  view: CashBreakupSearch['view'],
  start: string,
  end: string,
): ReportModelResult<BreakupRow> {
  // Until there is an answer the view is empty and has no totals, so readers need a fallback for
  // them.
  if (!answer) return plainView<BreakupRow>([]);
  const rows =
    view === 'day'
      ? answer.days.map(day => row(day.date, formatDate(day.date), day.date, day.date, day))
      : answer.months.map(entry => {
          const { month } = entry;
          // The ends of the period go in as well, so that a month that is partly outside it can be
          // kept within it.
          const period = monthPeriodWithin(month, start, end);
          return row(month, breakupMonthLabel(month), period.start, period.end, entry);
        });
  // Opening and closing are those of the whole period. Adding up the rows' balances would count
  // the same cash once for each row.
  const { opening, closing } = balancesOf(answer);
  const { total_receipts: receipts, total_payments: payments } = answer;
  return plainView(rows, { opening, receipts, payments, closing });
}

/** The name of a month, such as "April - 2025". */
function breakupMonthLabel(month: string): string {
  // Needs a month text that starts with its four-digit year.
  return `${monthName(month)} - ${month.slice(0, 4)}`;
}

function row(id: string, name: string, from: string, to: string, moved: CashMovement): BreakupRow {
  const { receipts, payments } = moved;
  return { kind: 'line', id, name, from, to, receipts, payments, ...balancesOf(moved) };
}

type Balances = Pick<
  CashMovement,
  'opening_balance' | 'opening_balance_is_credit' | 'closing_balance' | 'closing_balance_is_credit'
>;

/**
 * The answer has an amount and a credit flag; 500 with the flag set becomes -500.
 */
function balancesOf(moved: Balances) {
  return {
    opening: signedBalance(moved.opening_balance, moved.opening_balance_is_credit),
    closing: signedBalance(moved.closing_balance, moved.closing_balance_is_credit),
  };
}
