/*
 * Shows the shared register screen with the Form N configuration and its route's search.
 */
import { formNConfig } from './configurations';
import { StockRegisterScreen } from './register-screen';
import { AppReportsStockReportsFormNRoute as Route } from './route';

export function Screen() {
  return <StockRegisterScreen config={formNConfig} search={Route.useSearch()} />;
}
