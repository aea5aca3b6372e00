import { paidAlready } from '@zarvo/bill-model/paid-cheque';
import { listIssuedCheques } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import type { AccountingVoucherBody } from '@zarvo/native-contract/books/vouchers/vouchers';
import type { AskedDoubt } from '~/entry/use-entry-save';
import { DOUBT_ANSWER_MS } from '~/kit/form/doubts';
import { callBooks } from '~/runtime/books/call-books';

/**
 * Doubts about payments by cheques that the books have paid already: whoever clears a cheque may have posted its payment,
 * and the counterfoil still lies in the pile.
 */
export async function askPaidCheques(
  { cash_bank_account: bank, journal_entries: entries }: AccountingVoucherBody,
  savedId = '',
): Promise<AskedDoubt[]> {
  const asked = entries.map(async ({ cheque_number = '' }, place): Promise<AskedDoubt[]> => {
    const number = cheque_number.trim();
    if (!number) return [];
    const { data } = await callBooks(listIssuedCheques, {
      query: { bank, number },
      answerWithinMs: DOUBT_ANSWER_MS,
    });
    return data.flatMap(({ cheque_number, payment }) => {
      if (!payment || payment.id === savedId) return [];
      const text = `${paidAlready(cheque_number, payment)} Save again if this is another payment.`;
      return [{ field: `entry-cheque-${place}`, text }];
    });
  });
  return (await Promise.all(asked)).flat();
}
