/*
 * Finds out whether typing a new label over a saved packing would carry its stock and bills along,
 * and words the question to the user. repackedRows picks the rows in question, askPackingDoubts
 * counts the bills of the rows it is given, all at once, and packingDoubt writes the sentence. A
 * row with neither stock nor bills raises no problem.
 */
import { countItemBills } from '@zarvo/native-contract/books/items/items';
import { counted } from '@zarvo/values/format';
import { compactCode } from '@zarvo/values/item-name';
import { formatReportQuantity } from '~/kit/figures/formats';
import { askedDoubts, DOUBT_ANSWER_MS } from '~/kit/form/doubts';
import { callBooks } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import type { GroupFormProblem } from './model';
import { type GroupPackingRow, keptPackingRows } from './packing-rows';

/** The saved packings that are to become others, with all that was bought and sold of them. */
export function repackedRows(rows: readonly GroupPackingRow[]): GroupPackingRow[] {
  return keptPackingRows(rows).filter(({ packing_label, saved }) => {
    // Labels are compared in compact form, so a change that compactCode levels out is no
    // repacking.
    const before = compactCode(saved?.packing_label ?? '');
    return before && before !== compactCode(packing_label);
  });
}

/** Whoever types another packing over one that has stock or bills may have meant to add it. */
export async function askPackingDoubts(rows: readonly GroupPackingRow[]): Promise<GroupFormProblem[]> {
  const doubts = await Promise.all(
    rows.map(async ({ key, saved }) => {
      // Only a row with a saved item gets a count, since billsOf needs its id.
      const bills = await askedDoubts(saved && (() => billsOf(saved.id)), 0);
      const message = packingDoubt(saved?.packing_label ?? '', saved?.quantity_on_hand ?? 0, bills);
      return message ? [{ row: key, column: 'packing_label' as const, message }] : [];
    }),
  );
  return doubts.flat();
}

async function billsOf(id: string): Promise<number> {
  return (await callBooks(countItemBills, { parameters: { id }, answerWithinMs: DOUBT_ANSWER_MS })).data;
}

export function packingDoubt(packing: string, onHand: number, bills: number): string {
  // Stock below zero is worth a question too, hence the test against 0.
  const found = [
    onHand !== 0 && `${formatReportQuantity(onHand)} on hand`,
    bills > 0 && counted(bills, 'bill'),
  ].filter(Boolean);
  if (!found.length) return '';
  // One bill and no stock gives "is" and "it"; one on hand with one bill makes two findings, so
  // "are" and "them all".
  const isOne = found.length === 1 && (bills === 1 || onHand === 1);
  return `${found.join(' and ')} ${isOne ? 'is' : 'are'} of ${packing}. ${keyText('new')} adds another packing. Save again to change ${isOne ? 'it' : 'them all'}.`;
}
