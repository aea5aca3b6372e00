import type { BillType } from '@zarvo/native-contract/books/document-fields';
import { sameFields } from '~/kit/keyboard/unchanged';
import { type BookChoice, type BooksForBill, obviousBooks } from './bill-books';
import type { BillDraftValue } from './bill-draft-value';

export interface KnownOfBill {
  docType: BillType;
  edit: boolean;
  multiKey: string;
  /** The books to choose from; null as long as they are loading. */
  books: BooksForBill | null;
  /** The book of the draft that the entry goes on with. */
  kept: BookChoice | undefined;
  companyState: string;
  selfDetails: string;
}

/**
 * The bill with everything filled in that needn't be asked for; the very same bill when there is nothing to fill in.
 */
export function filledIn(bill: BillDraftValue, known: KnownOfBill): BillDraftValue {
  const { invoice } = bill;
  const filled = { ...invoice, invoice_type: known.docType, ...chosenBooks(invoice, known) };
  if (!known.edit) {
    filled.self_details_id ||= known.selfDetails;
    const { party } = invoice;
    if (!party.account_id && !party.state_code && known.companyState) {
      filled.party = { ...party, state_code: known.companyState };
    }
  }
  return sameFields(filled, invoice) ? bill : { ...bill, invoice: filled };
}

function chosenBooks(
  { transaction_type, document_series }: BookChoice,
  { books, edit, multiKey, kept }: KnownOfBill,
): BookChoice {
  const choice = { transaction_type, document_series };
  if (!books || multiKey) return choice;
  return edit
    ? { ...choice, transaction_type: books.book?.transaction_type ?? transaction_type }
    : obviousBooks(choice, books, kept);
}
