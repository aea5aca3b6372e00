/*
 * Renders the shared money book as kind bills: four figure columns under day headings, plain
 * totals after each day, and no balances.
 */
import { MoneyBook } from './money-book';
import { AppReportsFinancialReportsBillsDayBookRoute as Route } from './route';

export function Screen() {
  return (
    <MoneyBook
      kind="bills"
      title="Bills Day Book"
      printTitle="BILLS DAY BOOK"
      help="Credit bills (no cash or bank settlement) and credit/debit notes, in bill order, with each day’s totals. A day’s credit sales show as one line per account."
      search={Route.useSearch()}
    />
  );
}
