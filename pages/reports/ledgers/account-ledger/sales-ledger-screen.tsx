/*
 * Shows the shared ledger screen in its sales variant, fed by the sales-ledger route's search.
 */
import { AccountLedger } from './account-ledger';
import { AppReportsFinancialReportsSalesLedgerRoute as Route } from './route';

export function Screen() {
  return <AccountLedger variant="sales" search={Route.useSearch()} />;
}
