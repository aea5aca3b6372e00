import { daysBetween } from '@zarvo/values/calendar-date';
import type { AccountMove, AccountStatement } from '../../figures/account-rows';
import { type OwedSide, settle } from '../../figures/settle';
import type { Period } from '../../figures/year-bounds';

interface UnpaidPart {
  /** In days, both the bill's and the period's last one counted. */
  age: number;
  amount: number;
}

/** What is unpaid of an account's bills at the end of a period; a balance brought forward is as old as the period. */
export function unpaidParts(
  statement: AccountStatement<AccountMove>,
  side: OwedSide,
  period: Period,
): UnpaidPart[] {
  return settle(statement, side)
    .owed.filter(({ rest }) => rest > 0)
    .map(({ row, rest }) => ({
      age: daysBetween(row?.date ?? period.start, period.end) + 1,
      amount: rest,
    }));
}
