import type { PurchaseDueDateRow } from '@zarvo/native-contract/books/reports/outstanding/purchase-due-dates';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { type Filled, filledBy } from '~/kit/report/list-columns';
import { buildVariantView, type ReportLine, type ReportModelResult } from '~/kit/report/report-view';
import { type PurchaseDueDateSearch, purchaseDueDateSortKeys } from './route';

export interface PurchaseDueDates extends ReportModelResult {
  /** Some bill has a reference of the shop's beside the supplier's number. */
  bookReferences: Filled;
}

export function toPurchaseDueDateLines(rows: readonly PurchaseDueDateRow[]): ReportLine[] {
  return rows.map((row, place) => ({
    kind: 'line',
    id: row.invoice_id || String(place),
    item: '',
    name: row.invoice_number,
    text: {
      // The id is empty for a bill of last year's books.
      invoice_id: row.invoice_id,
      date: row.date,
      invoice_date: row.invoice_date,
      due_date: row.due_date,
      invoice: row.invoice_number,
      book: row.book_reference,
      supplier: row.account_name,
    },
    figures: { days: row.credit_days, amount: row.amount },
  }));
}

const billMatcher = rowMatcher(({ text }: ReportLine) => [
  text.invoice ?? '',
  text.book ?? '',
  text.supplier ?? '',
  text.invoice_date ?? '',
  text.due_date ?? '',
]);

export function buildPurchaseDueDateLines(
  lines: readonly ReportLine[],
  { q, sort }: Pick<PurchaseDueDateSearch, 'q' | 'sort'>,
): PurchaseDueDates {
  const found = lines.filter(billMatcher(q));
  return {
    ...buildVariantView(found, {
      sort,
      sortKeys: purchaseDueDateSortKeys,
      figureKeys: ['days', 'amount'],
      sumKeys: ['amount'],
    }),
    bookReferences: filledBy(lines, found, ({ text }) => Boolean(text.book) && text.book !== text.invoice),
  };
}
