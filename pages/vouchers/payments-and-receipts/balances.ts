import { toPaise } from '@zarvo/values/rounding';
import type { AccountOption } from '~/masters/account-lookup';
import type { VoucherBook } from '../voucher-types-query';

export interface BalanceGroup {
  title: 'Cash' | 'Bank';
  /** The report that shows an account's days. */
  book: '/reports/financial-reports/cash-book' | '/reports/financial-reports/bank-book';
  accounts: AccountOption[];
  total: number;
}

/** The accounts that voucher books move money through, in groups; a group without any is left out. */
export function balanceGroups(
  books: readonly VoucherBook[],
  accounts: readonly AccountOption[],
): BalanceGroup[] {
  const groupOf = (types: readonly string[]) => {
    const listed = accounts.filter(({ typeId }) => typeId !== '' && types.includes(typeId));
    const paise = listed.reduce((sum, { balance }) => sum + toPaise(balance), 0);
    return { accounts: listed, total: paise / 100 };
  };
  const groups: BalanceGroup[] = [
    {
      title: 'Cash',
      book: '/reports/financial-reports/cash-book',
      ...groupOf(books.map(book => book.cash_account_type)),
    },
    {
      title: 'Bank',
      book: '/reports/financial-reports/bank-book',
      ...groupOf(books.flatMap(book => book.bank_account_types)),
    },
  ];
  return groups.filter(group => group.accounts.length > 0);
}
