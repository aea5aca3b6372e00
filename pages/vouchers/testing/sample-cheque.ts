/*
 * Supplies tests with a complete pending cheque of 500, which they vary by naming just the fields
 * that matter.
 */
import type { ListedCheque } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';

/** A cheque that the bank has still to pay. */
export function sampleCheque(changes: Partial<ListedCheque> = {}): ListedCheque {
  // The changes come last and so win. Related fields do not follow: a changed status leaves
  // `cleared_date` empty unless that is given too.
  return {
    id: 'cheque000000001',
    bank_account: 'b1',
    bank_name: 'Canara',
    payee_account: 'a1',
    payee_name: 'Ravi',
    cheque_number: '000123',
    issued_date: '2026-05-02',
    cheque_date: '',
    amount: 500,
    narration: '',
    status: 'pending',
    cleared_date: '',
    cancelled_date: '',
    payment_voucher: '',
    payment: null,
    ...changes,
  };
}
