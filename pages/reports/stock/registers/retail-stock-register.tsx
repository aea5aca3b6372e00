/*
 * Shows the shared register screen with the retail configuration, under the fertiliser retail
 * route's search choices.
 */
import { retailStockRegisterConfig } from './configurations';
import { StockRegisterScreen } from './register-screen';
import { AppReportsStockReportsFertiliserRetailRegisterRoute as Route } from './route';

export function Screen() {
  return <StockRegisterScreen config={retailStockRegisterConfig} search={Route.useSearch()} />;
}
