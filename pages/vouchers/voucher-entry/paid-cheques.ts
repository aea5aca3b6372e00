import { paidAlready } from '@zarvo/bill-model/paid-cheque';
import { listIssuedCheques } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import type { AccountingVoucherBody, JournalEntry } from '@zarvo/native-contract/books/vouchers/vouchers';
import type { AskedDoubt } from '~/entry/use-entry-save';
import { DOUBT_ANSWER_MS } from '~/kit/form/doubts';
import { callBooks } from '~/runtime/books/call-books';
import type { SavedVoucher } from './voucher-draft-value';

/**
 * Doubts about payments by cheques that the books have paid already: whoever clears a cheque may have posted its payment,
 * and the counterfoil still lies in the pile. A saved payment isn't asked about the cheque that it was saved with.
 */
export async function askPaidCheques(
  { cash_bank_account: bank, journal_entries: entries }: AccountingVoucherBody,
  saved?: SavedVoucher,
): Promise<AskedDoubt[]> {
  const answered = saved?.form.cash_bank_account === bank ? saved.form.journal_entries.map(numberOf) : [];
  const own = saved?.detail.id ?? '';
  const asked = entries.map(async (entry, place): Promise<AskedDoubt[]> => {
    const number = numberOf(entry);
    if (!number || answered.includes(number)) return [];
    const text = await registeredCheque(bank, number, own);
    if (!text) return [];
    return [{ field: `entry-cheque-${place}`, text: `${text} Save again if this is another payment.` }];
  });
  return (await Promise.all(asked)).flat();
}

async function registeredCheque(bank: string, number: string, own: string): Promise<string | undefined> {
  const { data } = await callBooks(listIssuedCheques, {
    query: { bank, number },
    answerWithinMs: DOUBT_ANSWER_MS,
  });
  const cheque = data.find(({ payment }) => payment && payment.id !== own);
  return cheque?.payment ? paidAlready(cheque.cheque_number, cheque.payment) : undefined;
}

function numberOf({ cheque_number = '' }: JournalEntry): string {
  return cheque_number.trim();
}
