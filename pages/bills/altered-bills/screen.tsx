import { BillRegister } from '../bill-register/bill-register';
import { AppTransactionsAlteredInvoicesIndexRoute as Route } from '../bill-register/route';

export function Screen() {
  return <BillRegister changed search={Route.useSearch()} />;
}
