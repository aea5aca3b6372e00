/*
 * Shows the shared register screen with `stockRegisterConfig`, under the retail register route's
 * search choices.
 */
import { stockRegisterConfig } from './configurations';
import { StockRegisterScreen } from './register-screen';
import { AppReportsStockReportsRetailRegisterRoute as Route } from './route';

export function Screen() {
  return <StockRegisterScreen config={stockRegisterConfig} search={Route.useSearch()} />;
}
