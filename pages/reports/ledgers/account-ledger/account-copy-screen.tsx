/*
 * Shows the shared ledger screen in its copy variant, fed by the account-copy route's search.
 */
import { AccountLedger } from './account-ledger';
import { AppReportsFinancialReportsAccountCopyRoute as Route } from './route';

export function Screen() {
  return <AccountLedger variant="copy" search={Route.useSearch()} />;
}
