import { type LineToCredit, rateDifferenceNote, uncreditable } from '@zarvo/bill-model/rate-difference-note';
import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import type { NoteDocument } from '@zarvo/native-contract/books/notes/notes';
import {
  getRateDifferenceBill,
  type RateDifferenceRow,
} from '@zarvo/native-contract/books/reports/goods/rate-difference';
import type { ReportLine } from '~/kit/report/report-view';
import { callBooks } from '~/runtime/books/call-books';
import { isRateDifferenceOpen, withRateDifference } from './model';

/**
 * The lines that a credit note is made from, out of the marked ones; throws the sentence that says why they make none.
 */
export function linesToCredit(
  marked: readonly ReportLine[],
  rows: readonly RateDifferenceRow[],
): LineToCredit[] {
  if (!marked.length) throw new Error('Mark (F2) the sales lines for the credit note first.');
  if (!marked.every(isRateDifferenceOpen)) {
    throw new Error('Mark only sales or sales-return lines with a difference that have no credit note yet.');
  }
  const byId = new Map(rows.map(row => [row.line_id, row]));
  return marked.flatMap(line => {
    const row = byId.get(line.id);
    return row ? [withRateDifference(row, line)] : [];
  });
}

/** Makes a credit note from the bills as they are now, without saving anything. */
export async function prepareCreditNote(lines: readonly LineToCredit[], date: string): Promise<NoteDocument> {
  const problem = uncreditable(lines);
  if (problem) throw new Error(problem);
  const years = new Map(lines.map(line => [line.invoice_id, line.year]));
  const bills = await Promise.all(
    [...years].map(([id, year]) =>
      callBooks(year ? getRateDifferenceBill : getInvoice, { parameters: { id } }),
    ),
  );
  const prepared = rateDifferenceNote(lines, bills, date);
  if ('problem' in prepared) throw new Error(prepared.problem);
  return prepared.note;
}
