/*
 * Shows the shared ledger screen in its category variant, fed by the category-wise-ledger route's
 * search.
 */
import { AccountLedger } from './account-ledger';
import { AppReportsFinancialReportsCategoryWiseLedgerRoute as Route } from './route';

export function Screen() {
  return <AccountLedger variant="category" search={Route.useSearch()} />;
}
