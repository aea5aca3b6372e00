import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import { booksQuery } from '~/runtime/books/call-books';

/** The view and the change of a bill share one answer. */
export function savedBillQuery(id: string) {
  return booksQuery(getInvoice, { parameters: { id } });
}
