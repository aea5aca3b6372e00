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

/** What is unpaid of these accounts' bills at the end of a period. */
export function agedAccounts(
  database: BooksDatabase,
  accounts: readonly string[],
  side: OwedSide,
  period: Period,
): AgedAccount[] {
  const statements = accountMoves(database, accounts, period);
  return settleLedgers(database, statements, side, period.start).map(({ statement, owed }) => ({
    statement,
    unpaid: owed
      .filter(({ rest }) => rest > 0)
      .map(({ row, rest }) => ({ age: daysBetween(row.date, period.end) + 1, amount: rest })),
  }));
}
