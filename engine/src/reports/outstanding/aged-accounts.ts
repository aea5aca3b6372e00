import type { BooksDatabase } from '@zarvo/service/database';
import { daysBetween } from '@zarvo/values/calendar-date';
import { type AccountMove, type AccountStatement, accountMoves } from '../../figures/account-rows';
import { settleLedgers } from '../../figures/open-bills';
import type { OwedSide } from '../../figures/settle';
import type { Period } from '../../figures/year-bounds';

interface UnpaidPart {
  /** In days, both the bill's and the period's last one counted. */
  age: number;
  amount: number;
}

interface AgedAccount {
  statement: AccountStatement<AccountMove>;
  unpaid: UnpaidPart[];
}

/** What is unpaid of these accounts' bills at the end of a period; those that owe nothing then are left out. */
export function agedAccounts(
  database: BooksDatabase,
  accounts: readonly string[],
  side: OwedSide,
  period: Period,
): AgedAccount[] {
  const owing = accountMoves(database, accounts, period).filter(({ closing }) =>
    side === 'debit' ? closing > 0 : closing < 0,
  );
  return settleLedgers(database, owing, side).map(({ statement, owed }) => ({
    statement,
    unpaid: owed
      .filter(({ rest }) => rest > 0)
      .map(({ since, rest }) => ({ age: daysBetween(since, period.end) + 1, amount: rest })),
  }));
}
