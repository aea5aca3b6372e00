/*
 * Renders the shared money book as kind bank: one unbroken list without day headings, its balance
 * starting from an opening line.
 */
import { MoneyBook } from './money-book';
import { AppReportsFinancialReportsBankBookRoute as Route } from './route';

export function Screen() {
  return (
    <MoneyBook
      kind="bank"
      title="Bank Book"
      printTitle="LEDGER"
      help="Every posting to the chosen bank account in the period, with the opposing account, narration and cheque. Debit is money into the bank, Credit money out."
      search={Route.useSearch()}
    />
  );
}
