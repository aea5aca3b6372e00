import { paidAlready } from '@zarvo/bill-model/paid-cheque';
import { listIssuedCheques } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import {
  type AccountingVoucherBody,
  type JournalEntry,
  listEnteredPayments,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { formatDate } from '@zarvo/values/format';
import type { AskedDoubt } from '~/entry/use-entry-save';
import { DOUBT_ANSWER_MS } from '~/kit/form/doubts';
import { callBooks } from '~/runtime/books/call-books';
import type { SavedVoucher } from './voucher-draft-value';

/**
 * Doubts about cheques and transfers that the books have already: whoever clears a cheque may have posted its payment,
 * and the counterfoil still lies in the pile; what is on a slip is on the bank's statement, too. A saved voucher isn't
 * asked about the number that it was saved with.
 */
export async function askPaidCheques(
  type: 'BR' | 'BP',
  { cash_bank_account: bank, journal_entries: entries }: AccountingVoucherBody,
  saved?: SavedVoucher,
): Promise<AskedDoubt[]> {
  const answered = saved?.form.cash_bank_account === bank ? saved.form.journal_entries.map(numberOf) : [];
  const own = saved?.detail.id ?? '';
  const asked = entries.map(async (entry, place): Promise<AskedDoubt[]> => {
    const number = numberOf(entry);
    if (!number || answered.includes(number)) return [];
    const text =
      (type === 'BP' && (await registeredCheque(bank, number, own))) ||
      (await enteredPayment(type, entry, own));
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

async function enteredPayment(
  type: 'BR' | 'BP',
  entry: JournalEntry,
  exclude: string,
): Promise<string | undefined> {
  const { account, debit, credit } = entry;
  const number = numberOf(entry);
  // The field also takes the mere kind of a transfer, such as "UPI".
  if (!/\d/.test(number)) return undefined;
  const { data } = await callBooks(listEnteredPayments, {
    query: { type, account, number, amount: String(debit + credit), exclude },
    answerWithinMs: DOUBT_ANSWER_MS,
  });
  const [entered] = data;
  return entered && `${number} is entered already, as ${entered.number} of ${formatDate(entered.date)}.`;
}

function numberOf({ cheque_number = '' }: JournalEntry): string {
  return cheque_number.trim();
}
