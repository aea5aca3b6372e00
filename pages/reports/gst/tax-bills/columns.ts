/*
 * Builds the columns and the printed heading for the bills behind one line of GSTR-3B. The same
 * table serves two uses: with `diff` on, it also shows the type, the calculated CGST and the
 * difference.
 */
import { formatDate } from '@zarvo/values/format';
import { formatFixedAmount } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import type { LineBills } from './model';
import type { Gstr3bDetailsSearch, lineBillSortKeys } from './route';
import styles from './screen.module.css';

/**
 * The table has these columns besides the ones that a sort can name.
 */
type ColumnKey =
  | (typeof lineBillSortKeys)[number]
  | 'type'
  | 'cgstRate'
  | 'sgstRate'
  | 'igstRate'
  | 'expected'
  | 'difference';

/**
 * The three extra columns are always in the table and only their `shown` changes, so every key of
 * ColumnKey has its column in both cases.
 */
export function lineBillColumns(diff: boolean): ColumnTable<ReportLine, ColumnKey> {
  const amount = (title: string, width = '6.5rem', more = {}) =>
    figureColumn(title, formatFixedAmount, { width, ...more });
  // Rates are never summed, as percentages of different bills don't add up to anything.
  const rate = (title: string) => figureColumn(title, formatFixedAmount, { width: '3.75rem', summed: false });
  return {
    type: textColumn('Type', '3.5rem', { shown: diff, paper: { kind: 'code' } }),
    gstin: textColumn('GSTIN', '10rem', { paper: { title: 'GSTIN NO', kind: 'code' } }),
    invoice: textColumn('Inv.No.', '6.5rem', {
      phone: 'main',
      paper: { title: 'Invoice No.', kind: 'code' },
    }),
    date: textColumn('Date', '5.75rem', {
      // Only the displayed text is formatted; the line keeps the date as it came.
      text: line => formatDate(line.text.date),
      paper: { kind: 'code', exportOnly: true },
    }),
    party: textColumn('A/c Name', 'minmax(10rem, 1fr)', {
      fill: true,
      paper: { title: 'Customer Name', minEm: 10 },
    }),
    taxable: amount('Gross Amt', '7rem'),
    cgstRate: rate('CGST%'),
    cgst: amount('CGST Amt'),
    sgstRate: rate('SGST%'),
    sgst: amount('SGST Amt'),
    igstRate: rate('IGST%'),
    igst: amount('IGST Amt'),
    total: amount('Tot.Amt', '7rem', { bold: true, phone: 'main', paper: { title: 'Total Amt' } }),
    expected: amount('Calc. CGST', '7rem', { shown: diff, summed: false, paper: { exportOnly: true } }),
    difference: figureColumn('Diff.', figure => figure.toFixed(1), {
      width: '4rem',
      shown: diff,
      summed: false,
      // Each cell of this column has the alert colour, whatever its figure, unlike a column that
      // tests the figure first.
      cellClass: () => styles.alert,
    }),
  };
}

/**
 * Takes the title and account from the bills' own answer and the dates from the search, so the
 * heading names the same line and period as the screen.
 */
export function lineBillPaper(
  { total, marked, find }: PrintedList<ReportLine>,
  { title, account }: Pick<LineBills, 'title' | 'account'>,
  { start_date, end_date }: Gstr3bDetailsSearch,
): ReportPaper {
  // The title stands twice, beside the period and in the footer. With an empty account, the
  // choices have no words about a trading account.
  return {
    title: '[ GST 3B - DETAILS ]',
    footer: `GSTR-3B ${title}`,
    lines: [{ label: dateRangeLine(start_date, end_date), value: `[ ${title} ]` }],
    choices: [account && `Trading A/c : ${account}`, marked, find],
    totals: [{ ...total, label: 'Grand Totals :' }],
  };
}
