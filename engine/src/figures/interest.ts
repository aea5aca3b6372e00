import { mulDivAmount } from '@zarvo/bill-model/amounts';
import { compareCodeOrder } from '@zarvo/values/text-order';
import { paise } from './amounts';

/** So many percent for so many days. */
interface InterestRate {
  rate: number;
  basis: number;
}

export interface InterestTerms {
  /**
   * `single` and `multiple` charge the balance after each posting until the next one, `bill-wise` each posting's own
   * amount. The last day earns nothing, but with `multiple` it does.
   */
  method: 'single' | 'bill-wise' | 'multiple';
  /** Which balances or amounts are charged. */
  side: 'debit' | 'credit' | 'both';
  debit: InterestRate;
  credit: InterestRate;
  /** Taken off the days of bills, where each posting has days of its own. */
  creditDays: number;
}

/** In paise, above zero on a debit balance. */
export interface Charge {
  days: number;
  interest: number;
}

interface Posting {
  date: string;
  debit: number;
  credit: number;
  /** Its own, taken off its days with `bill-wise`. */
  creditDays?: number;
}

/** A debt, or what is left of it, in a balance that is brought forward. */
export interface BroughtDebt {
  since: string;
  paise: number;
  isBill: boolean;
}

/** Only for what it bills does a shop give credit days: not for what it pays, nor for a cheque that came back. */
export function isBillWithCredit(documentType: string): boolean {
  return BILLS_WITH_CREDIT.includes(documentType);
}

const BILLS_WITH_CREDIT: readonly string[] = ['SIN', 'OSL', 'DNI'];

const DAY_MS = 86_400_000;

/**
 * What each posting earns up to a day. A balance brought forward is the first of them, dated the first day. Every
 * charge is rounded by itself, so that the charges that are shown add up to their total.
 */
export function chargeInterest(postings: readonly Posting[], end: string, terms: InterestTerms): Charge[] {
  const days = [...postings.map(({ date }) => Date.parse(date) / DAY_MS), Date.parse(end) / DAY_MS];
  const last = (days.at(-1) ?? 0) + (terms.method === 'multiple' ? 1 : 0);
  let balance = 0;
  return postings.map(({ debit, credit, creditDays = 0 }, place) => {
    const amount = debit - credit;
    balance += amount;
    const from = days[place] ?? 0;
    if (terms.method === 'bill-wise') {
      return charge(amount, last - from - creditDays, terms);
    }
    const until = place === postings.length - 1 ? last : (days[place + 1] ?? 0);
    return charge(balance, until - from, terms);
  });
}

/**
 * What a debit balance earns that is brought forward to the first day, bill by bill: each has left of its credit days
 * what hasn't passed by then. Its days are those of the whole balance.
 */
export function chargeBrought(
  balance: number,
  debts: readonly BroughtDebt[],
  { start, end }: { start: string; end: string },
  terms: InterestTerms,
): Charge {
  const days = daysBetween(start, end);
  // Advances in other books settle the oldest debts.
  let settled = Math.max(
    0,
    debts.reduce((sum, { paise }) => sum + paise, -balance),
  );
  let unexplained = balance;
  const parts = debts
    .toSorted((a, b) => compareCodeOrder(a.since, b.since))
    .map(({ since, paise, isBill }) => {
      const left = paise - Math.min(paise, settled);
      settled -= paise - left;
      unexplained -= left;
      const creditDays = isBill ? Math.max(0, terms.creditDays - daysBetween(since, start)) : 0;
      return { amount: left, ...charge(left, days - creditDays, terms) };
    });
  parts.push({ amount: unexplained, ...charge(unexplained, days, terms) });
  const sum = (of: (part: Charge & { amount: number }) => number) =>
    parts.reduce((all, part) => all + of(part), 0);
  return {
    days: Math.round(sum(part => part.amount * part.days) / balance),
    interest: sum(part => part.interest),
  };
}

function daysBetween(from: string, until: string): number {
  return (Date.parse(until) - Date.parse(from)) / DAY_MS;
}

function charge(amount: number, days: number, terms: InterestTerms): Charge {
  const side = amount < 0 ? 'credit' : 'debit';
  if (!amount || days <= 0 || (terms.side !== 'both' && terms.side !== side)) return { days: 0, interest: 0 };
  return { days, interest: interestOn(amount, days, terms[side]) };
}

/** Halves go away from zero. Only where numbers might take one for less or more does it need the slow exact way. */
function interestOn(amount: number, days: number, { rate, basis }: InterestRate): number {
  const size = Math.abs(amount * days * rate) / (100 * basis);
  const nearest = Math.round(size);
  if (0.5 - Math.abs(size - nearest) > 1e-6 + size * 1e-14) return amount < 0 ? -nearest : nearest;
  return paise(mulDivAmount(amount * days, rate, 10_000 * basis));
}
