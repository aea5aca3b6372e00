/*
 * Shows the shared ledger screen in its plain variant, fed by the ledger route's search.
 */
import { AccountLedger } from './account-ledger';
import { AppReportsFinancialReportsLedgerRoute as Route } from './route';

export function Screen() {
  return <AccountLedger variant="ledger" search={Route.useSearch()} />;
}
