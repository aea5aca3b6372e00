/*
 * Tells how one cash account stood at the start and the end of the period, of each day that moved
 * it and of each month. The movements by day are read once; spansOf then adds them up three times,
 * under one empty name, by date and by month, and movement words each sum for the answer. Balances
 * stay signed paise until then, with credit below zero.
 */
import type {
  CashBalanceBreakup,
  CashMovement,
} from '@zarvo/native-contract/books/reports/money/cash-balance-breakup';
import type { BooksDatabase } from '@zarvo/service/database';
import { rupees } from '../../figures/amounts';
import { type DayMovement, otherSideByDay } from '../../figures/other-side';
import type { Period } from '../../figures/year-bounds';
import { bookOf, moneyAccount, openingOf } from './money-account';

interface Span {
  opening: number;
  receipts: number;
  payments: number;
}

export function cashBalanceBreakup(
  database: BooksDatabase,
  period: Period,
  asked?: string,
): CashBalanceBreakup {
  const account = moneyAccount(database, 'Cash', asked);
  const opening = openingOf(database, [account], period.start);
  const days = otherSideByDay(database, account.id, period);
  // Without any movement the map is empty, and the period closes as it opened.
  const whole = spansOf(opening, days, () => '').get('') ?? { opening, receipts: 0, payments: 0 };
  const { receipts, payments, closing_balance, closing_balance_is_credit } = movement(whole);
  return {
    ...bookOf(account, opening),
    closing_balance,
    closing_balance_is_credit,
    total_receipts: receipts,
    total_payments: payments,
    days: [...spansOf(opening, days, date => date)].map(([date, span]) => ({ date, ...movement(span) })),
    months: [...spansOf(opening, days, date => date.slice(0, 7))].map(([month, span]) => ({
      month,
      ...movement(span),
    })),
  };
}

/**
 * The days must come in date order, as a span opens at the balance reached when its name first
 * appears. From -100, payments of 1500 in June and 10000 in July make June open at -100 and July
 * at -1600.
 */
function spansOf(
  opening: number,
  days: readonly DayMovement[],
  nameOf: (date: string) => string,
): Map<string, Span> {
  const spans = new Map<string, Span>();
  let balance = opening;
  for (const [date, receipts, payments] of days) {
    const span = spans.get(nameOf(date)) ?? { opening: balance, receipts: 0, payments: 0 };
    span.receipts += receipts;
    span.payments += payments;
    spans.set(nameOf(date), span);
    balance += receipts - payments;
  }
  return spans;
}

function movement({ opening, receipts, payments }: Span): CashMovement {
  const closing = opening + receipts - payments;
  return {
    opening_balance: rupees(Math.abs(opening)),
    opening_balance_is_credit: opening < 0,
    receipts: rupees(receipts),
    payments: rupees(payments),
    closing_balance: rupees(Math.abs(closing)),
    closing_balance_is_credit: closing < 0,
  };
}
