/*
 * Builds the column table of the cash discount list for the screen, the phone, paper and the
 * workbook. The party decides only the wording of the settlement columns; keys, order and figures
 * are the same for both. Days and rates are kept out of the sums, as adding them up would mean
 * nothing.
 */
import { formatDate } from '@zarvo/values/format';
import { blankZero, formatAmountOrBlank, formatFixedAmount } from '~/kit/figures/formats';
import { type ColumnTable, type FigureColumn, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import styles from './columns.module.css';
import type { CashDiscountSearch } from './route';

export function cashDiscountColumns(party: CashDiscountSearch['party']): ColumnTable<ReportLine> {
  // The trailing spaces matter: the screen reads "Recd.Amt." and paper "Recd. Amt.", while a
  // supplier has "Paid Amt." on both.
  const [settled, onPaper] = party === 'customer' ? ['Recd.', 'Recd. '] : ['Paid ', 'Paid '];
  // `more` is spread last, so what a column passes wins over these defaults.
  const amount = (title: string, paper: string, more: Partial<FigureColumn<ReportLine>> = {}) =>
    figureColumn(title, formatAmountOrBlank, {
      width: '8.75rem',
      formatTotal: formatFixedAmount,
      paper: { title: paper },
      ...more,
    });
  return {
    date: {
      ...textColumn('Inv.Date', '6.5rem', { paper: { title: 'Tr.Date', kind: 'code' } }),
      text: line => formatDate(line.text.date),
    },
    invoice: {
      ...textColumn('Inv.No.', 'minmax(10rem, 1fr)', { paper: { title: 'Invoice No.', minEm: 10 } }),
      fill: true,
      cellClass: line => (line.figures.due ? styles.due : undefined),
    },
    amount: amount('Inv.Amt.', 'Invoice Amt.'),
    received: amount(`${settled}Amt.`, `${onPaper}Amt.`, { phone: 'main' }),
    receivedOn: {
      ...textColumn(`${settled}Dt.`, '6.5rem', { paper: { title: `${onPaper}Date`, kind: 'code' } }),
      text: line => formatDate(line.text.receivedOn),
    },
    type: {
      ...textColumn('Type', '4rem', { phone: 'late', paper: { kind: 'code', exportOnly: true } }),
      // Only the shown text changes from OB to OP; the summary still compares the raw type in the
      // line.
      text: line => (line.text.type === 'OB' ? 'OP' : (line.text.type ?? '')),
    },
    days: figureColumn('Days', String, {
      width: '4rem',
      summed: false,
      // A bill settled on its own day has 0 days, which must show, so blankness hangs on the
      // settlement date and not on the figure.
      isBlank: line => !line.text.receivedOn,
      paper: { title: 'No.Days' },
    }),
    rate: figureColumn('Dis%', blankZero(formatFixedAmount), {
      width: '4.5rem',
      summed: false,
      paper: { exportOnly: true },
    }),
    discount: amount('Disc.Amt.', 'Disc. Amt.', { bold: true, phone: 'main' }),
    due: amount('Due Amt.', 'Due Amt.', { phone: 'main' }),
  };
}
