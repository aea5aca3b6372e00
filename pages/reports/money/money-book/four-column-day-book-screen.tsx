/*
 * Renders the shared money book as kind four. Receipt and payment move the cash balance, while
 * credit and debit are only summed. Each day's Total takes in its opening: 100 with receipts of 40
 * shows 140.
 */
import { MoneyBook } from './money-book';
import { AppReportsFinancialReportsFourColumnDayBookRoute as Route } from './route';

export function Screen() {
  return (
    <MoneyBook
      kind="four"
      title="4 Col Day Book"
      printTitle="DAY BOOK"
      help="The four-column day book: cash Receipts and Payments on the outside, a journal that moves cash among them (cash paid into the bank is a payment); Credit and Debit postings (bills on credit or settled to a bank, other journals, bank transfers) inside; one section per day with the day opening balance, TOTAL and Day Closing Balance of cash. A day’s cash and credit sales show as one line per account."
      search={Route.useSearch()}
    />
  );
}
