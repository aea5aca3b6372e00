/*
 * Sets out the columns of the invoice series table, with a shorter title for paper beside each
 * figure's title on screen, and the headings of its printed list.
 */
import { formatCount } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import type { InvoiceSeriesSearch, invoiceSeriesSortKeys } from './route';
import styles from './screen.module.css';

/**
 * `more` is spread last, so a column can add to these settings or replace them.
 */
const figure = (title: string, paper: string, more = {}) =>
  figureColumn(title, formatCount, { width: '6.5rem', paper: { title: paper }, ...more });

/**
 * First and last numbers are kept out of the totals, since adding serial numbers tells nothing;
 * the three counts are summed.
 */
export const invoiceSeriesColumns: ColumnTable<ReportLine, (typeof invoiceSeriesSortKeys)[number]> = {
  series: textColumn('Series', '9rem', { fill: true, paper: { kind: 'code' } }),
  description: textColumn('Book', 'minmax(12rem, 22rem)', { paper: { minEm: 12, maxEm: 40 } }),
  first: figure('First no.', 'St.No.', { summed: false }),
  last: figure('Last no.', 'En.No.', { summed: false }),
  span: figure('Numbers', 'Tot.Inv.'),
  missing: figure('Missing', 'Cancel', {
    phone: 'main',
    // Zero is falsy, so only a line that really misses numbers is coloured.
    cellClass: ({ figures }: ReportLine) => (figures.missing ? styles.alert : undefined),
  }),
  issued: figure('Issued', 'Balance', { phone: 'main' }),
};

export function invoiceSeriesPaper(
  { total, marked, find }: PrintedList<ReportLine>,
  { start_date, end_date }: InvoiceSeriesSearch,
): ReportPaper {
  return {
    title: 'GST - SALE INVOICE DOC. NUMBERS',
    lines: [{ label: dateRangeLine(start_date, end_date), value: marked }],
    choices: [find],
    totals: [{ ...total, label: 'Totals' }],
  };
}
