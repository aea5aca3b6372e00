/*
 * Feeds the bill register its search from the route's URL.
 */
import { BillRegister } from './bill-register';
import { AppTransactionsInvoicesIndexRoute as Route } from './route';

export function Screen() {
  return <BillRegister search={Route.useSearch()} />;
}
