import { MenuPadPage } from '~/frame/menu-pad-page';
import { paymentsReceiptsPad } from '~/runtime/menu/menu-search';
import { CashBankBalances } from './cash-bank-balances';

/** The menu for those who only keep accounts, with what is in the till and the bank. */
export function Screen() {
  return (
    <MenuPadPage
      padKey="1"
      title="Payments and receipts"
      select={paymentsReceiptsPad}
      aside={<CashBankBalances />}
      help={
        <p>
          Balances come from each account’s running total, so cash bills and journals are included. An account
          opens its cash or bank book.
        </p>
      }
    />
  );
}
