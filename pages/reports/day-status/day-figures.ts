import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { BANK_LOAN_TYPE, BANK_TYPES, CASH_TYPES } from '@zarvo/values/money-types';
import { CUSTOMER_TYPES, SUPPLIER_TYPES } from '@zarvo/values/party-types';
import { roundToPaise } from '@zarvo/values/rounding';
import { debitBalance } from '~/masters/account-rules';

/** Where the shop stands, in rupees; cash and bank are above zero in debit. */
export interface DayFigures {
  cash: number;
  /** What can be compared with the passbook: loans aren't taken off. */
  bank: number;
  /** Undefined where the shop has none. */
  bankLoans: number | undefined;
  receivable: number;
  receivableCount: number;
  payable: number;
  payableCount: number;
}

type CountedAccount = Pick<
  Account,
  'account_type' | 'opening_balance' | 'opening_balance_type' | 'total_debit' | 'total_credit'
>;

/** The figures of a day over all accounts of a type together: the money books show one account each. */
export function dayFigures(
  accounts: readonly CountedAccount[],
  types: readonly Pick<AccountType, 'id' | 'name'>[],
): DayFigures {
  const names = new Map(types.map(({ id, name }) => [id, name]));
  const balances = accounts.map(account => ({
    type: names.get(account.account_type) ?? account.account_type,
    balance: debitBalance(account),
  }));
  const sum = (isMeant: (type: string, balance: number) => boolean) => {
    const meant = balances.filter(({ type, balance }) => isMeant(type, balance));
    return { count: meant.length, sum: roundToPaise(meant.reduce((all, { balance }) => all + balance, 0)) };
  };
  const loans = sum(type => type === BANK_LOAN_TYPE);
  const receivable = sum((type, balance) => CUSTOMER_TYPES.includes(type) && balance > 0);
  const payable = sum((type, balance) => SUPPLIER_TYPES.includes(type) && balance < 0);
  return {
    cash: sum(type => CASH_TYPES.includes(type)).sum,
    bank: sum(type => BANK_TYPES.includes(type) && type !== BANK_LOAN_TYPE).sum,
    bankLoans: loans.count ? loans.sum : undefined,
    receivable: receivable.sum,
    receivableCount: receivable.count,
    payable: Math.abs(payable.sum),
    payableCount: payable.count,
  };
}
