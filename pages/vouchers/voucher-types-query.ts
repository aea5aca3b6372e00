import { queryOptions } from '@tanstack/react-query';
import type { AccountingTransactionType } from '@zarvo/native-contract/books/vouchers/vouchers';
import { BANK_TYPES } from '@zarvo/values/money-types';
import { listRecords } from '~/runtime/books/list-records';

export interface VoucherBook extends AccountingTransactionType {
  /** The types of the accounts that the book's money moves through at the bank, the one that it names first. */
  bank_account_types: readonly string[];
}

/** The voucher books. */
export const voucherTypesQuery = queryOptions({
  queryKey: ['accounting-transaction-types'],
  queryFn: async (asking): Promise<VoucherBook[]> => {
    const [books, types] = await Promise.all([
      listRecords('accounting_transaction_types', asking),
      listRecords('account_types', asking, { sort: 'name' }),
    ]);
    const banks = types.filter(({ name }) => BANK_TYPES.includes(name)).map(({ id }) => id);
    return books.map(book => {
      const named = book.bank_account_type;
      const bank_account_types = banks.includes(named) ? [...new Set([named, ...banks])] : [named];
      return { ...book, bank_account_types: bank_account_types.filter(Boolean) };
    });
  },
});
