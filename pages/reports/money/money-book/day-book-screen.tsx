/*
 * Renders the shared money book as kind cashday. It shares its layout with kind four, so the
 * entries asked for and the wording set them apart.
 */
import { MoneyBook } from './money-book';
import { AppReportsFinancialReportsDayBookRoute as Route } from './route';

export function Screen() {
  return (
    <MoneyBook
      kind="cashday"
      title="Cash Day Book"
      printTitle="DAY BOOK"
      help="The four-column day book limited to bills settled in cash or through a bank, without credit and debit notes, with each day’s cash opening, TOTAL and closing balance."
      search={Route.useSearch()}
    />
  );
}
