import { findReceivedBill } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { formatDate } from '@zarvo/values/format';
import type { FieldErrors } from '~/kit/fields/field-control';
import { formatReportQuantity } from '~/kit/figures/formats';
import { DOUBT_ANSWER_MS } from '~/kit/form/doubts';
import { callBooks } from '~/runtime/books/call-books';
import type { GoodsEntry } from './model';

/** Doubts about new goods whose bill is in the books already, and has brought them: they would be in stock twice. */
export async function askBilledGoods(entry: GoodsEntry): Promise<FieldErrors> {
  const { id, movement_type, party_account: account, product, movement_date: date, quantity_change } = entry;
  if (id || movement_type !== 'receipt' || !account) return {};
  const { data: bill } = await callBooks(findReceivedBill, {
    query: { account, product, date, units: quantity_change },
    answerWithinMs: DOUBT_ANSWER_MS,
  });
  if (!bill || bill.units < quantity_change) return {};
  const units = formatReportQuantity(bill.units);
  return {
    quantity_change: `Bill ${bill.number} of ${formatDate(bill.date)} has ${units} from this supplier already. Save again if these are others.`,
  };
}
