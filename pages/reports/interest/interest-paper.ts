import { formatAmountOrBlank, formatBalance, formatCount } from '~/kit/figures/formats';
import type { PrintTotal } from '~/kit/report/print/print-model';
import type { LedgerView } from '../ledgers/ledger-view';

/** Whether interest is added to the balance or taken off it. Interest on the side of the balance makes it larger. */
export function interestAdjustmentWord(closing: number, interest: number): 'Add' | 'Less' {
  return !closing || closing < 0 === interest < 0 ? 'Add' : 'Less';
}

/** The totals of a printed statement with interest. Those of a single account end in what the party is to confirm. */
export function interestTotals({ totals, accounts }: LedgerView, company: string): PrintTotal[] {
  const { debit = 0, credit = 0, days = 0, interest = 0 } = totals;
  const sums: PrintTotal = {
    label: 'Totals',
    values: {
      debit: formatAmountOrBlank(debit),
      credit: formatAmountOrBlank(credit),
      days: formatCount(days),
      interest: formatBalance(interest),
    },
  };
  const [only, other] = accounts;
  if (!only || other || only.grandTotal === undefined) return [sums];
  return [
    sums,
    { label: 'Total Outstanding', values: { balance: formatBalance(only.closing) } },
    {
      label: `${interestAdjustmentWord(only.closing, interest)} : Interest Amount`,
      values: { interest: formatBalance(interest) },
    },
    { label: 'Grand Total', values: { balance: formatBalance(only.grandTotal) } },
    {
      label: `We confirm the above balance, principal and interest amount due to M/s. ${company}  ·  Dealer's signature`,
      values: {},
      isSigned: true,
    },
  ];
}
