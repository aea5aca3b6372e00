/*
 * Renders the shared money book as kind cash, whose balance starts in an opening line and passes
 * from day to day through the closing lines.
 */
import { MoneyBook } from './money-book';
import { AppReportsFinancialReportsCashBookRoute as Route } from './route';

export function Screen() {
  return (
    <MoneyBook
      kind="cash"
      title="Cash Book"
      printTitle="CASH BOOK"
      help="Receipts and payments of the cash account with each day’s total and closing balance. Receipts print under Debit and payments under Credit."
      search={Route.useSearch()}
    />
  );
}
