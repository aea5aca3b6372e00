/*
 * Defines how the HSN stock statement looks in the grid and on paper. One table serves both: each
 * column has a screen title and format, and a paper entry with its own heading. The paper function
 * adds the heading lines and the grand total around the lines that are printed.
 */
import { counted } from '@zarvo/values/format';
import { formatReportAmount, formatReportQuantity } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import type { HsnStockSearch, hsnStockSortKeys } from './route';

/**
 * The extra options are spread last and win over the defaults. Passing a paper option would
 * therefore replace the paper title as a whole, not merge with it.
 */
const amount = (title: string, paper: string, more = {}) =>
  figureColumn(title, formatReportAmount, { width: '8rem', paper: { title: paper }, ...more });

export const hsnStockColumns: ColumnTable<ReportLine, (typeof hsnStockSortKeys)[number]> = {
  hsn: textColumn('HSN code', '7rem', { paper: { title: 'HSN CODE', kind: 'code' } }),
  item: {
    title: 'Item',
    width: 'minmax(14rem, 1fr)',
    fill: true,
    text: line => line.name,
    paper: { title: 'ITEM NAME', minEm: 12, maxEm: 26 },
  },
  category: textColumn('Category', '9rem', {
    muted: true,
    phone: 'late',
    paper: { title: 'CATEGORY', minEm: 5, maxEm: 10 },
  }),
  qty: figureColumn('Sales', formatReportQuantity, { paper: { title: 'S.QTY' } }),
  taxable: amount('Taxable amt.', 'TAXBLE AMT', { bold: true, phone: 'main' }),
  cgst: amount('CGST', 'CGST.AMT'),
  sgst: amount('SGST', 'SGST.AMT'),
  igst: amount('IGST', 'IGST.AMT'),
};

export function hsnStockPaper(
  { total, count, marked, find }: PrintedList<ReportLine>,
  { start_date, end_date, group }: HsnStockSearch,
): ReportPaper {
  // An empty group gives an empty value, so the note on code-wise order appears just when lines
  // are grouped.
  return {
    title: '[ HSN - STOCK DETAILS ]',
    lines: [{ label: dateRangeLine(start_date, end_date), value: group && 'HSN code wise' }],
    choices: [marked, find],
    totals: [{ ...total, label: `Grand Totals · ${counted(count, 'item')}` }],
  };
}
