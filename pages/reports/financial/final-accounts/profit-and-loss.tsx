/*
 * Sets up the shared final accounts report as the profit and loss statement, giving it the titles,
 * the help, the route's search and the query that loads the figures.
 */
import { getProfitAndLoss } from '@zarvo/native-contract/books/reports/financial/final-accounts';
import { booksQuery } from '~/runtime/books/call-books';
import { FinalAccountsReport } from './final-accounts-report';
import { AppReportsFinancialReportsProfitAndLossRoute as Route } from './route';

export function Screen() {
  return (
    <FinalAccountsReport
      kind="profit-loss"
      title="Profit & Loss Statement"
      printTitle="PROFIT & LOSS STATEMENT"
      help={HELP}
      search={Route.useSearch()}
      load={query => booksQuery(getProfitAndLoss, { query })}
    />
  );
}

/**
 * Stands below `Screen` yet is ready in time, because `Screen` reads it only when it renders,
 * after the whole module has run. Being a constant, it is built once.
 */
const HELP = (
  <>
    <p>
      Expense and income accounts as on the day, the gross profit or loss carried from the trading account,
      and the net profit or loss. The print sets expenses beside income.
    </p>
    <p>
      The gross result depends on the closing stock: it is valued from the stock (Tax chooses rates with or
      before tax) unless an amount is typed in Closing stock.
    </p>
    <p>
      Enter opens an account's ledger, or the trading account from the gross profit or loss line. Every choice
      is kept in the page address, so a copied link opens the same report.
    </p>
  </>
);
