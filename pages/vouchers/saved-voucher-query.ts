import { getAccountingVoucher } from '@zarvo/native-contract/books/vouchers/vouchers';
import { booksQuery } from '~/runtime/books/call-books';

/** The query of a saved voucher, whose answer its view and its change share. */
export function savedVoucherQuery(id: string) {
  return booksQuery(getAccountingVoucher, { parameters: { id } });
}
