import type { ChequePayment } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import { formatDate, formatMoney } from '@zarvo/values/format';

/** Says that a cheque is about to be paid twice; what to do instead is for the caller to add. */
export function paidAlready(chequeNumber: string, payment: Omit<ChequePayment, 'id'>): string {
  const { number, date, amount } = payment;
  return `Cheque ${chequeNumber} is paid already by ${number} of ${formatDate(date)}, ${formatMoney(amount)}.`;
}
