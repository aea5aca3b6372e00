/*
 * Shows the balance sheet by giving the shared final accounts report its kind, titles, help and
 * query. The choices come from the route's search, and the report does the rest.
 */
import { getBalanceSheet } from '@zarvo/native-contract/books/reports/financial/final-accounts';
import { booksQuery } from '~/runtime/books/call-books';
import { FinalAccountsReport } from './final-accounts-report';
import { AppReportsFinancialReportsBalanceSheetRoute as Route } from './route';

/**
 * load merely describes the query, and the report decides when it runs. HELP may stand below,
 * because it is read at render time, after the module has been evaluated.
 */
export function Screen() {
  return (
    <FinalAccountsReport
      kind="balance-sheet"
      title="Balance Sheet"
      printTitle="BALANCE SHEET"
      help={HELP}
      search={Route.useSearch()}
      load={query => booksQuery(getBalanceSheet, { query })}
    />
  );
}

const HELP = (
  <>
    <p>
      Liabilities, then assets, as on the day: customers and suppliers as Sundry Creditors and Debitors
      [Trade], farmers as [Others], the closing stock, and the profit or loss for the year.
    </p>
    <p>
      Closing stock is valued from the stock (Tax chooses rates with or before tax) unless an amount is typed
      in Closing stock.
    </p>
    <p>
      Enter opens an account's ledger, the trial balance behind a sundry total, the stock valuation, or the
      profit & loss statement. Every choice is kept in the page address, so a copied link opens the same
      report.
    </p>
  </>
);
