import type { BillDraft } from '@zarvo/bill-model/bill-draft';
import { findEnteredBill } from '@zarvo/bill-model/entered-bills';
import { listEnteredBills } from '@zarvo/native-contract/books/bills/bill-lookups';
import { formatDate } from '@zarvo/values/format';
import type { AskedDoubt } from '~/entry/use-entry-save';
import { DOUBT_ANSWER_MS } from '~/kit/form/doubts';
import { sameFields } from '~/kit/keyboard/unchanged';
import { callBooks } from '~/runtime/books/call-books';

/**
 * Doubts about a purchase whose number its supplier has in the books already. The books are asked as it is saved: where
 * two people enter bills, the other one may have just typed it. Of a saved bill only another number, date or supplier is
 * asked about.
 */
export async function askEnteredTwice(
  bill: BillDraft,
  savedId: string,
  saved: BillDraft | undefined,
): Promise<AskedDoubt[]> {
  if (saved && sameFields(calledBy(bill), calledBy(saved))) return [];
  const { number, date, account, gstin, name } = calledBy(bill);
  const { data } = await callBooks(listEnteredBills, {
    query: { account, gstin, name, exclude: savedId },
    answerWithinMs: DOUBT_ANSWER_MS,
  });
  const entered = findEnteredBill(data, { number, date });
  if (!entered) return [];
  const text = `Bill ${entered.number} of ${formatDate(entered.date)} from this supplier is already entered. Save again if this is another one.`;
  return [{ field: 'number', text }];
}

/** By which a supplier's bill is known. */
function calledBy({ party, invoice_number: number, invoice_date: date }: BillDraft) {
  const { account_id: account, gstin, name } = party;
  return { number, date, account, gstin, name };
}
