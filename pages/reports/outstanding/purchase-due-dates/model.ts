/*
 * Turns purchase due date rows into report lines, then searches, sorts and sums them for the list.
 * The lines are made once and can be built again for each search or sort.
 */
import type { PurchaseDueDateRow } from '@zarvo/native-contract/books/reports/outstanding/purchase-due-dates';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type PurchaseDueDateSearch, purchaseDueDateSortKeys } from './route';

export function toPurchaseDueDateLines(rows: readonly PurchaseDueDateRow[]): ReportLine[] {
  // An empty invoice id is replaced by the place in the list, so the third row would get "2".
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

/**
 * The dates are matched as the rows hold them, not as the columns format them.
 */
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
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  // Sorting and totals work on the found bills only, while `filled` compares them with the full
  // list, so a search can't make the book column look unused.
  const found = lines.filter(billMatcher(q));
  return {
    ...buildVariantView(found, {
      sort,
      sortKeys: purchaseDueDateSortKeys,
      table,
    }),
    // Most bills have no reference of the shop's beside the supplier's number.
    filled: {
      book: filledBy(lines, found, ({ text }) => Boolean(text.book) && text.book !== text.invoice),
    },
  };
}
