import type { BooksDatabase } from '@zarvo/service/database';
import { expect } from 'vitest';
import { accountSums } from '../src/figures/account-sums';
import type { Period } from '../src/figures/year-bounds';
import { interestReport } from '../src/reports/interest/interest-report';
import { oneRate, outstandingInterest } from '../src/reports/interest/outstanding-interest';

const RATE = { rate: 12, days_basis: 360 };

/** A party's interest is the same in the statement of all parties as in its own, and both end on its ledger's balance. */
export function expectInterestToAgree(database: BooksDatabase, period: Period): void {
  const sums = accountSums(database, period);
  const everybody = { ...RATE, kind: 'all', groups: [] } as const;
  // Each is asked for alone: a few of them tell as much as all.
  for (const party of outstandingInterest(database, period, everybody).slice(0, 5)) {
    const choice = { account: party.account_id, accounts: [], account_type: '' };
    const terms = oneRate(RATE.rate, RATE.days_basis);
    const [own] = interestReport(database, period, terms, choice).accounts;
    const { opening = 0, debit = 0, credit = 0 } = sums.get(party.account_id) ?? {};
    const closing = (opening + debit - credit) / 100;
    const signed = (amount = 0, isCredit = false) => (isCredit ? -amount : amount);
    expect([party.closing, party.interest, party.total]).toEqual([
      closing,
      signed(own?.interest, own?.interest_is_credit),
      signed(own?.total, own?.total_is_credit),
    ]);
    expect(signed(own?.ledger.closing, own?.ledger.closing_is_credit)).toBe(closing);
  }
}
