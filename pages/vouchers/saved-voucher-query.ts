import { getAccountingVoucher } from '@zarvo/native-contract/books/vouchers/vouchers';
import { booksQuery } from '~/runtime/books/call-books';

/** The view and the change of a voucher share one answer. */
export function savedVoucherQuery(id: string) {
  return booksQuery(getAccountingVoucher, { parameters: { id } });
}
