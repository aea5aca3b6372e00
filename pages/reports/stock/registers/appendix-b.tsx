import { appendixBConfig } from './configurations';
import { StockRegisterScreen } from './register-screen';
import { AppReportsStockReportsAppendixBRoute as Route } from './route';

export function Screen() {
  return <StockRegisterScreen config={appendixBConfig} search={Route.useSearch()} />;
}
