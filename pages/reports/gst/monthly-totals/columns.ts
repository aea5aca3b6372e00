/*
 * Defines the month-wise GST table for screen and paper: a month column and the same three figures
 * for each side, inward and outward. The GST columns leave IGST out, since it has columns of its
 * own. The printed heading also names the purchase basis, because that decides which month a
 * purchase counts in.
 */
import { formatFixedAmount } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import { basisNote } from '../purchase-basis';
import type { Gstr3bSearch } from '../tax-summary/route';
import type { gstSummaryFigureKeys } from './route';

/**
 * Options given in the last argument override these defaults, and a paper option would replace the
 * title and width hint together.
 */
const figure = (title: string, paper: string, more = {}) =>
  figureColumn(title, formatFixedAmount, { width: '9rem', paper: { title: paper, comfortEm: 7 }, ...more });

export const gstMonthColumns: ColumnTable<ReportLine, 'month' | (typeof gstSummaryFigureKeys)[number]> = {
  month: { title: 'Month', width: '10rem', fill: true, text: line => line.name, paper: { kind: 'code' } },
  inTaxable: figure('Inward taxable', 'In.Taxable'),
  inGst: figure('Inward GST', 'In. GST', { phone: 'main' }),
  inIgst: figure('Inward IGST', 'In. IGST'),
  outTaxable: figure('Outward taxable', 'Out.Taxable'),
  outGst: figure('Outward GST', 'Out.GST', { phone: 'main' }),
  outIgst: figure('Outward IGST', 'Out.IGST'),
};

export function gstMonthPaper(
  { total }: PrintedList<ReportLine>,
  { start_date, end_date, basis }: Gstr3bSearch,
): ReportPaper {
  return {
    title: '[G S T  -  MONTH WISE]',
    lines: [{ label: dateRangeLine(start_date, end_date), value: basisNote(basis) }],
    totals: [{ ...total, label: 'Totals :' }],
  };
}
