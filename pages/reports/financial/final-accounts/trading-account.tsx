/*
 * Sets up the shared final accounts report as the trading account. The search comes from this
 * screen's own route, and `load` turns the query that the report hands it into a request for the
 * trading account.
 */
import { getTradingAccount } from '@zarvo/native-contract/books/reports/financial/final-accounts';
import { booksQuery } from '~/runtime/books/call-books';
import { FinalAccountsReport } from './final-accounts-report';
import { AppReportsFinancialReportsTradingAccountRoute as Route } from './route';

export function Screen() {
  return (
    <FinalAccountsReport
      kind="trading"
      title="Trading Account"
      printTitle="TRADING A/c"
      help={HELP}
      search={Route.useSearch()}
      load={query => booksQuery(getTradingAccount, { query })}
    />
  );
}

/**
 * A module constant, so each render passes the same element. `Screen` may name it before its
 * definition because it runs only once the module has been evaluated.
 */
const HELP = (
  <>
    <p>
      Purchases, sales, their returns and the other trading accounts as on the day, with the closing stock and
      the gross profit or loss.
    </p>
    <p>
      Closing stock is valued from the stock at the latest purchase rates, with tax (Inclusive) or before tax
      (Exclusive). Type an amount in Closing stock to use it instead; clear it to go back to the valuation.
    </p>
    <p>
      Enter opens an account's ledger, or the stock valuation from the Closing Stock line. Every choice is
      kept in the page address, so a copied link opens the same report.
    </p>
  </>
);
