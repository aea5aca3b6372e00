/*
 * Makes the three closing lines of a printed party list, and finds the label of a party type. The
 * Dr and Cr sums are taken from `rows`, but the net values from the totals passed in, so both must
 * come from the same list. Closings of 1,000 and -250 print Dr 1,000.00 and Cr 250.00 beside a net
 * of 750.
 */
import { formatAmountOrBlank, formatBalance } from '~/kit/figures/formats';
import type { Figures } from '~/kit/figures/sum-figures';
import type { PrintTotal } from '~/kit/report/print/print-model';
import type { ReportRow } from '~/kit/report/report-view';
import { bothSides } from './party-lines';
import { type InterestPartySearch, interestPartyTypeOptions } from './party-search';

/** The totals of a printed list: what its parties owe and are owed, with the interest on both. */
export function interestPartyTotals(
  rows: readonly ReportRow[],
  { debit = 0, credit = 0, closing = 0, interest = 0, total = 0 }: Readonly<Figures>,
): PrintTotal[] {
  const moved = { debit: formatAmountOrBlank(debit), credit: formatAmountOrBlank(credit) };
  return [
    {
      label: `Tot.Balance ${bothSides(rows, 'closing')}`,
      values: { ...moved, closing: formatBalance(closing) },
    },
    { label: `Tot.Interest ${bothSides(rows, 'interest')}`, values: { interest: formatBalance(interest) } },
    { label: 'BALANCE', values: { total: formatBalance(total) } },
  ];
}

export function partyTypeLabel(type: InterestPartySearch['party_type']): string {
  return interestPartyTypeOptions.find(({ value }) => value === type)?.label ?? '';
}
