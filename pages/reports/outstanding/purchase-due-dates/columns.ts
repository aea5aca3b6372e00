/*
 * Builds the column table of the purchase due dates, for the mode by date or for the other one.
 * The mode changes only the supplier column and the width of the invoice column.
 */
import { formatDate } from '@zarvo/values/format';
import { formatAmountOrBlank, formatFixedAmount } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, type TextColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import type { PurchaseDueDateSearch, purchaseDueDateSortKeys } from './route';

export function purchaseDueDateColumns(
  mode: PurchaseDueDateSearch['mode'],
): ColumnTable<ReportLine, (typeof purchaseDueDateSortKeys)[number] | 'book'> {
  // By date, the supplier column is shown and takes the spare width, so the invoice column is
  // fixed at 12rem. Otherwise the supplier is hidden and the invoice column stretches instead.
  const isByDate = mode === 'date';
  const date = (title: string): TextColumn<ReportLine> => ({
    title,
    width: '6.5rem',
    // Reads the text under the column's own key, so the keys of the date columns must match the
    // names in the line's `text`.
    text: (line, key) => formatDate(line.text[key]),
    paper: { kind: 'code' },
  });
  return {
    invoice_date: date('Inv.Date'),
    date: date('Recd.Date'),
    due_date: date('Due Date'),
    invoice: {
      ...textColumn('Inv.No.', isByDate ? '12rem' : 'minmax(12rem, 1fr)'),
      fill: true,
      paper: { title: 'Inv. No.', minEm: 8 },
    },
    book: textColumn('Book ref.', '8rem', {
      phone: 'late',
      paper: { kind: 'code', exportOnly: true },
    }),
    days: figureColumn('Cr.Days', String, { width: '5.5rem', summed: false }),
    amount: figureColumn('Net Amount', formatAmountOrBlank, {
      width: '9rem',
      bold: true,
      formatTotal: formatFixedAmount,
      paper: { title: 'Bill Amt.' },
    }),
    supplier: textColumn('Supplier Name', 'minmax(14rem, 1fr)', {
      shown: isByDate,
      paper: { minEm: 12, maxEm: 40 },
    }),
  };
}
