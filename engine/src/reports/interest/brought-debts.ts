import type { BooksDatabase } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import { accountMoves } from '../../figures/account-rows';
import type { BroughtDebt } from '../../figures/interest';
import { settleLedgers } from '../../figures/open-bills';
import { yearBounds } from '../../figures/year-bounds';

/** The bills that an account hasn't paid before a day, last year's among them, with what is left of each. */
export function broughtDebts(database: BooksDatabase, account: string, day: string): BroughtDebt[] {
  const { start } = yearBounds(database);
  const statements = accountMoves(database, [account], { start, end: addDays(day, -1) });
  const [ledger] = settleLedgers(database, statements, 'debit', start);
  return (ledger?.owed ?? []).flatMap(({ row, rest }) => {
    const isExplained = !('document_type' in row) || row.document_type !== 'OB';
    return rest ? { since: isExplained ? row.date : '', paise: rest } : [];
  });
}
