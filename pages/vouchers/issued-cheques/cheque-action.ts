/*
 * Describes what the strip below the cheque list is doing, and prepares the values its form starts
 * with. Issuing is the one action without a cheque; the other kinds carry the one they work on.
 */
import type { IssuedChequeForm } from '@zarvo/native-contract/books/issued-cheques/cheque-changes';
import type { ListedCheque } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import { workingDate } from '~/runtime/working-date';

/** What is being done to a cheque below the list. */
export type ChequeAction =
  | { kind: 'issue' }
  | { kind: 'edit'; cheque: ListedCheque }
  | { kind: 'clear'; cheque: ListedCheque }
  | { kind: 'reopen'; cheque: ListedCheque };

export function blankChequeForm(bank_account: string): IssuedChequeForm {
  // Read once, so that both dates start on the same day.
  const day = workingDate();
  return {
    bank_account,
    payee_account: '',
    cheque_number: '',
    issued_date: day,
    cheque_date: day,
    amount: 0,
    narration: '',
  };
}

export function chequeForm(cheque: ListedCheque): IssuedChequeForm {
  // Picks the form's fields one by one, which leaves out what only the list needs, such as the
  // payee's name and the status.
  const { bank_account, payee_account, cheque_number, issued_date, cheque_date, amount, narration } = cheque;
  return { bank_account, payee_account, cheque_number, issued_date, cheque_date, amount, narration };
}
