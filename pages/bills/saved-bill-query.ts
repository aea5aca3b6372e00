import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import { booksQuery } from '~/runtime/books/call-books';

/** The query of a saved bill, whose answer its view and its change share. */
export function savedBillQuery(id: string) {
  return booksQuery(getInvoice, { parameters: { id } });
}
