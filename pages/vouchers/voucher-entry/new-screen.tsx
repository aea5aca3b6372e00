/*
 * Draws the entry named by the search, starting afresh when type, note or account changes.
 */
import { AppTransactionsAccountingNewRoute as Route } from './route';
import { VoucherEntry } from './voucher-entry';

export function Screen() {
  const { type, note, account } = Route.useSearch();
  return <VoucherEntry key={`${type} ${note} ${account}`} kind={type} noteType={note} accountId={account} />;
}
