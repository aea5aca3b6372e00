import { daysBetween } from '@zarvo/values/calendar-date';
import { groupBy } from '@zarvo/values/group-by';
import { compareCodeOrder } from '@zarvo/values/text-order';
import type { MoneyMove } from './money-moves';
import type { OwedSide } from './settle';

interface Posting {
  date: string;
  debit: number;
  credit: number;
}

interface Ledger<Row> {
  opening: number;
  rows: readonly Row[];
}

/** What of a posting, or of the opening, still counts. */
interface Part {
  date: string;
  left: number;
  move: MoneyMove | undefined;
}

/** Banks give a cheque back within days; a month later, the same amount is another matter. */
const CHEQUE_RETURN_DAYS = 30;

/**
 * A customer's ledger without what the shop has paid him back, so that his debts stay as old as their bills. A payment
 * settles first what the shop owes him on that day. Of one that comes to more, a cheque that came back takes its receipt
 * back, and any other gives back what he had paid in advance. Only what is then left of it is a debt of his. In a
 * supplier's ledger, where the credit side is owed, the sides change places.
 */
export function withoutPayouts<Row extends Posting>(
  { opening, rows }: Ledger<Row>,
  side: OwedSide,
  moveOf: (row: Row) => MoneyMove | undefined,
): Ledger<Row> {
  const sign = side === 'debit' ? 1 : -1;
  const postings = rows.map(row => {
    const amount = sign * (row.debit - row.credit);
    return { row, amount, date: row.date, left: Math.abs(amount), move: moveOf(row) };
  });
  const isPayout = ({ amount, move }: (typeof postings)[number]) => amount > 0 && move !== undefined;

  const brought: Part = { date: '', left: Math.max(0, -sign * opening), move: undefined };
  const claims: Part[] = [brought];
  const receipts: Part[] = [];
  let owing = brought.left;
  let balance = sign * opening;
  // What the shop owes on a day includes all that came on it, in whatever order the two were entered.
  const payoutsLast = postings.toSorted(
    (a, b) => compareCodeOrder(a.date, b.date) || Number(isPayout(a)) - Number(isPayout(b)),
  );
  for (const posting of payoutsLast) {
    const { amount, move } = posting;
    if (amount > 0 && move) {
      // What he has sold or brought back may have settled his own bills long ago.
      const stillOwing = Math.min(owing, -balance);
      const cheque = move.paise > stillOwing ? returnedCheque(posting.date, move, receipts) : [];
      if (cheque.length) {
        for (const part of cheque) part.left = 0;
        posting.left -= move.paise;
      } else {
        const settled = take(claims, move.paise, 'oldest');
        owing -= settled;
        const advance = Math.max(0, -balance - settled);
        posting.left -= settled + take(receipts, Math.min(move.paise - settled, advance), 'newest');
      }
    } else if (amount < 0) {
      (move ? receipts : claims).push(posting);
      if (!move) owing -= amount;
    }
    balance += amount;
  }

  return {
    opening: sign * opening < 0 ? -sign * brought.left : opening,
    rows: postings.flatMap(({ row, amount, left }) => {
      if (left === Math.abs(amount)) return row;
      return left > 0 ? { ...row, [row.debit > 0 ? 'debit' : 'credit']: left } : [];
    }),
  };
}

/**
 * The newest receipt that this payment out of the same bank may take back. One cheque for several bills may have been
 * entered in a row for each: then these are all of a day.
 */
function returnedCheque(
  date: string,
  { paise, bank }: MoneyMove,
  receipts: readonly Part[],
): readonly Part[] {
  if (!bank) return [];
  const recent = receipts.filter(
    ({ move, date: received }) => move?.bank === bank && daysBetween(received, date) <= CHEQUE_RETURN_DAYS,
  );
  const whole = recent.findLast(({ left }) => left === paise);
  if (whole) return [whole];
  const days = [...groupBy(recent, ({ date: received }) => received).values()];
  return days.findLast(parts => parts.reduce((sum, { left }) => sum + left, 0) === paise) ?? [];
}

/** Takes as much out of these as they have, and answers how much it was. Those that are used up leave the list. */
function take(from: Part[], most: number, first: 'oldest' | 'newest'): number {
  const place = first === 'oldest' ? 0 : -1;
  let taken = 0;
  for (let part = from.at(place); part && taken < most; part = from.at(place)) {
    const amount = Math.min(part.left, most - taken);
    part.left -= amount;
    taken += amount;
    if (part.left === 0) from.splice(place, 1);
  }
  return taken;
}
