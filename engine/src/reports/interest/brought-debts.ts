import type { BooksDatabase } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import { accountRows } from '../../figures/account-rows';
import { type BroughtDebt, isBillWithCredit } from '../../figures/interest';
import { settleLedgers } from '../../figures/open-bills';
import { yearBounds } from '../../figures/year-bounds';

/** What an account owed before a day, last year's debts among it, with what is left of each. */
export function broughtDebts(database: BooksDatabase, account: string, day: string): BroughtDebt[] {
  const { start } = yearBounds(database);
  const statements = accountRows(database, [account], { start, end: addDays(day, -1) });
  const [ledger] = settleLedgers(database, statements, 'debit');
  return (ledger?.owed ?? []).flatMap(({ row, rest }) =>
    rest ? { since: row.date, paise: rest, isBill: isBillWithCredit(row.document_type) } : [],
  );
}
