import { Refusal } from '@zarvo/service/refusal';
import type { DocumentBook } from '../documents/document-book';
import { partyIsDebited } from '../schema/invoice-type';
import type { BillToSave } from './check-bill';

/** The two accounts between which a bill stands: the party's side, and the book's own. */
export function billAccounts(
  book: DocumentBook,
  bill: Pick<BillToSave, 'payment_mode' | 'settlement_account' | 'party'>,
): { debit_account: string; credit_account: string; own_account: string } {
  const own_account = required(book.account, book, 'account to post to');
  const party = partySide(book, bill);
  return partyIsDebited(book.invoice_type)
    ? { debit_account: party, credit_account: own_account, own_account }
    : { debit_account: own_account, credit_account: party, own_account };
}

function partySide(
  book: DocumentBook,
  {
    payment_mode,
    settlement_account,
    party,
  }: Pick<BillToSave, 'payment_mode' | 'settlement_account' | 'party'>,
): string {
  switch (payment_mode) {
    case 'credit':
      return party.account_id;
    case 'cash':
      return required(book.cash_account, book, 'cash account');
    default:
      return settlement_account;
  }
}

function required(account: string | null, { description }: DocumentBook, what: string): string {
  if (account) return account;
  throw new Refusal(
    400,
    `The bill type "${description}" has no ${what} yet. Give it one in its settings first.`,
  );
}
