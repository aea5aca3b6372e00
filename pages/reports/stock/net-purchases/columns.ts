/*
 * Describes how net purchases per group look, as a table on screen and as a printed paper. The
 * figures share one column form, and the paper adds the category, the company, the period and the
 * items left without a size.
 */
import { formatReportAmount } from '~/kit/figures/formats';
import { type ColumnTable, type FigureColumn, figureColumn, serialColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine, notesBelow } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import { boldEnding } from '../bold-ending';
import { missingSizeNote } from '../missing-size';
import type { NetPurchasesSearch, netPurchasesSortKeys } from './route';

/** A column for litres and kilograms, which the trade writes here with two decimals. */
const bulk = (title: string, paper: string, more: Partial<FigureColumn<ReportLine>> = {}) =>
  figureColumn(title, formatReportAmount, { width: '8rem', paper: { title: paper }, ...more });

/**
 * The model counts opening stock as 0 under the same flag, so hiding the opening column never
 * leaves a net figure that the visible columns can't account for.
 */
export function netPurchasesColumns(
  hasOpening: boolean,
): ColumnTable<ReportLine, 'serial' | (typeof netPurchasesSortKeys)[number]> {
  return {
    serial: serialColumn(),
    item: {
      title: 'Group',
      width: 'minmax(14rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: { title: 'Product Name', minEm: 12, maxEm: 26 },
    },
    opening: bulk('Opening', 'Op.Stock', { shown: hasOpening }),
    purchases: bulk('Purchases', 'Purchases'),
    purchaseReturns: bulk('Pur. ret.', 'Pur.Ret.'),
    net: bulk('Net purchases', 'Net Purch', { bold: true, redBelowZero: true, phone: 'main' }),
  };
}

/**
 * Shared by the paper and the screen's status bar, so both state the unit in the same words.
 */
export const BULK_NOTE = 'Quantities in litres / kg';

export function netPurchasesPaper(
  { find, lines, total }: Pick<PrintedList<ReportLine>, 'find' | 'lines' | 'total'>,
  { start_date, end_date, mfr }: NetPurchasesSearch,
  category: string,
  /** The names of items without a size; an empty list has them in place of its lines. */
  missingSize: readonly string[],
): ReportPaper {
  // Without a company, mfr is an empty string and the && passes that on as the value, so no bare
  // "Company :" label is made.
  return {
    title: 'NET PURCHASES - GROUP WISE',
    lines: [
      { label: boldEnding('Category : ', category), value: mfr && `Company : ${mfr}` },
      { label: dateRangeLine(start_date, end_date), value: BULK_NOTE },
    ],
    choices: [find],
    totals: [total, ...notesBelow(lines.length ? [missingSizeNote(missingSize)] : [])],
  };
}
