import { mulDivAmount } from '@zarvo/bill-model/amounts';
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
  /** Taken off the days of debit postings, where each has days of its own. */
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
}

const DAY_MS = 86_400_000;

/**
 * What each posting earns up to a day. A balance brought forward is the first of them, dated the first day. Every
 * charge is rounded by itself, so that the charges that are shown add up to their total.
 */
export function chargeInterest(postings: readonly Posting[], end: string, terms: InterestTerms): Charge[] {
  const days = [...postings.map(({ date }) => Date.parse(date) / DAY_MS), Date.parse(end) / DAY_MS];
  const last = (days.at(-1) ?? 0) + (terms.method === 'multiple' ? 1 : 0);
  let balance = 0;
  return postings.map(({ debit, credit }, place) => {
    const amount = debit - credit;
    balance += amount;
    const from = days[place] ?? 0;
    if (terms.method === 'bill-wise') {
      return charge(amount, last - from - (amount > 0 ? terms.creditDays : 0), terms);
    }
    const until = place === postings.length - 1 ? last : (days[place + 1] ?? 0);
    return charge(balance, until - from, terms);
  });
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
