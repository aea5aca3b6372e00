import { findVoucherOfEntry } from '@zarvo/native-contract/books/vouchers/vouchers';
import { callBooks } from '~/runtime/books/call-books';

/** The id of the voucher that holds a posting; empty when the posting is gone or can't be asked for. */
export async function voucherOfPosting(entry: string): Promise<string> {
  return callBooks(findVoucherOfEntry, { parameters: { entry } }).then(
    answer => answer.data,
    () => '',
  );
}
