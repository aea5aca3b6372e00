/*
 * Holds each outstanding statement of a period against the account sums of the ledger, party by
 * party. A closing is opening plus debit less credit in paise, so a balance that the party owes is
 * above zero. The detail statement serves twice, as one of the statements checked and as the
 * measure for the monthly totals. The debit and credit balances at the period's end then serve as
 * the measure for the aged lists.
 */
import type { BooksDatabase } from '@zarvo/service/database';
import { expect } from 'vitest';
import { accountSums } from '../src/figures/account-sums';
import type { Period } from '../src/figures/year-bounds';
import { bookDebits } from '../src/reports/outstanding/book-debits';
import { categoryOutstanding } from '../src/reports/outstanding/category-outstanding';
import { creditorsDebtors } from '../src/reports/outstanding/creditors-debtors';
import { groupOutstanding } from '../src/reports/outstanding/group-outstanding';
import { outstandingDetail, outstandingMonths } from '../src/reports/outstanding/outstanding-detail';
import { partyOutstanding } from '../src/reports/outstanding/party-outstanding';
import { representativeOutstanding } from '../src/reports/outstanding/representative-outstanding';
import { expectAgesToAgree } from './agreeing-ages';

/**
 * Rounding is needed before an exact comparison, because 1.15 * 100 is 114.99999999999999 in
 * floating point.
 */
const paise = (rupees: number) => Math.round(rupees * 100);

/** Whichever statement tells of a party, its closing is that of its ledger, and its parts add up to it. */
export function expectOutstandingToAgree(database: BooksDatabase, period: Period): void {
  const sums = accountSums(database, period);
  // An account without sums counts as nil. An opening of 500 with debits of 200 and credits of 900
  // closes at -200, a credit balance.
  const closingOf = (account: string) => {
    const { opening, debit, credit } = sums.get(account) ?? { opening: 0, debit: 0, credit: 0 };
    return opening + debit - credit;
  };
  // Parties that closed at nil are asked for too, so their rows are held to a closing of 0.
  const all = { group_by: 'area', include_zero: true } as const;
  const detail = outstandingDetail(database, period, all);
  for (const row of [
    ...representativeOutstanding(database, period, all),
    ...categoryOutstanding(database, period, { ...all, category: '' }),
    ...groupOutstanding(database, period, all),
    ...detail,
  ]) {
    expect(paise(row.closing)).toBe(closingOf(row.account_id));
  }
  for (const row of detail) {
    const debits = row.sales + row.other_debits;
    const credits = row.cash + row.bank + row.sales_returns + row.other_credits;
    // The parts are added in rupees and rounded once, which takes away the floating-point error of
    // the sum.
    expect(paise(row.opening + debits - credits)).toBe(paise(row.closing));
  }
  const months = outstandingMonths(database, period, { ...all, groups: [] });
  for (const key of ['sales', 'cash', 'bank', 'sales_returns'] as const) {
    const total = (rows: readonly Record<typeof key, number>[]) =>
      rows.reduce((sum, row) => sum + paise(row[key]), 0);
    expect(total(months)).toBe(total(detail));
  }
  for (const party of ['customer', 'supplier'] as const) {
    for (const row of partyOutstanding(database, period, { party, include_zero: true })) {
      const closing = row.closing_balance * (row.closing_balance_is_credit ? -1 : 1);
      // A nil balance marked as credit becomes -0, which toBe tells apart from 0, and the fallback
      // turns it back. This statement's balances are compared as they stand, without conversion to
      // paise.
      expect(closing || 0).toBe(closingOf(row.account_id));
    }
  }

  const balances = creditorsDebtors(database, { as_on_date: period.end, include_zero: false });
  for (const row of balances) {
    expect(paise(row.debit_balance - row.credit_balance)).toBe(closingOf(row.account_id));
  }
  for (const balance of ['debit', 'credit'] as const) {
    const aged = bookDebits(database, period.end, { days: 45, balance, group_by: 'type' });
    // The order of parties is compared as well as the amounts. Parts of 300 and 200 on the two
    // sides of the 45 days must make the 50000 paise of the balance, and parties with nothing on
    // the asked side must be absent.
    expect(aged.map(row => [row.account_id, paise(row.below + row.above)])).toEqual(
      balances
        .map(row => [row.account_id, paise(row[`${balance}_balance`])] as const)
        .filter(([, amount]) => amount > 0),
    );
  }
  expectAgesToAgree(database, period.end);
}
