/*
 * Renders the shared money book as kind journal: entries under plain day headings, without day
 * totals or balances between them.
 */
import { MoneyBook } from './money-book';
import { AppReportsFinancialReportsJournalBookRoute as Route } from './route';

export function Screen() {
  return (
    <MoneyBook
      kind="journal"
      title="Journal"
      printTitle="JOURNAL VOUCHERS"
      help="Journal vouchers of the period with each leg’s account, credit or debit and narration, under a heading per day."
      search={Route.useSearch()}
    />
  );
}
