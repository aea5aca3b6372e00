/*
 * Describes the columns of the purchase discount list and lays out its paper. One table has the
 * columns of both views, and the view only decides which of them are shown, printed or exported.
 * The paper starts from the rows the list hands over, puts detailed ones under product headings
 * with the model's help, and then picks its columns from the same table.
 */
import { counted, formatDate } from '@zarvo/values/format';
import {
  blankZero,
  formatReportAmount,
  formatReportQuantity,
  formatThreeDecimals,
} from '~/kit/figures/formats';
import {
  type ColumnTable,
  type FigureColumn,
  figureColumn,
  paperColumns,
  textColumn,
} from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { isGroupRow, type ReportLine, type ReportRow } from '~/kit/report/report-view';
import { isProductHeading, purchaseDiscountPrintRows } from './model';
import type { PurchaseDiscountSearch, purchaseDiscountSortKeys } from './route';

type DiscountTable = ColumnTable<ReportLine, (typeof purchaseDiscountSortKeys)[number]>;

/**
 * Date, bill, batch and expiry belong to a single bill line, so they show in the detailed view
 * only. The converted quantity shows in the summary only, where each line has one unit. Price and
 * Net.Rate are kept out of the sums, since rates of several lines don't add up.
 */
export function purchaseDiscountColumns(view: PurchaseDiscountSearch['view']): DiscountTable {
  const isDetail = view === 'detail';
  // `more` is spread last and replaces whole entries. A `paper` in it takes the place of the one
  // made here, title included, which is why `orBlank` has to give the title again.
  const amount = (title: string, paper: string, more: Partial<FigureColumn<ReportLine>> = {}) =>
    figureColumn(title, formatReportAmount, { width: '5.75rem', paper: { title: paper }, ...more });
  // Changes the paper only; the screen keeps its plain amount. The key must be that of the
  // column's own figure, since the value is read from `figures` by it.
  const orBlank = (key: string, title: string) => ({
    paper: { title, value: (line: ReportLine) => blankZero(formatReportAmount)(line.figures[key]) },
  });
  return {
    date: textColumn('Date', '5.5rem', {
      shown: isDetail,
      text: line => formatDate(line.text.date),
      paper: { kind: 'code' },
    }),
    bill: textColumn('Inv.No', '6rem', { shown: isDetail, paper: { minEm: 8, maxEm: 16 } }),
    item: {
      title: 'Product Name',
      width: 'minmax(14rem, 1fr)',
      fill: true,
      text: line => line.name,
      // On paper the products stand over their lines, and have no column.
      paper: isDetail ? false : { minEm: 12, maxEm: 26 },
    },
    qty: figureColumn('Units', formatReportQuantity, {
      width: '4.75rem',
      paper: { title: 'No.Units', exportOnly: !isDetail },
    }),
    converted: figureColumn('Lts/Kgs', formatThreeDecimals, {
      width: '7.5rem',
      shown: !isDetail,
      // The unit may be empty, and trimming then takes off the space left after the figure.
      cell: ({ text, figures }) => `${formatThreeDecimals(figures.converted)} ${text.unit}`.trim(),
      paper: { title: 'In Lts/Kgs.' },
    }),
    price: amount('Price', 'Price', { summed: false }),
    gross: amount('Gross', 'Gross', { width: '7rem' }),
    discount: amount('Disc.', 'Disc Amt.', { bold: true, ...orBlank('discount', 'Disc Amt.') }),
    tax: amount('Gst.Tax', 'Tax Amt.', orBlank('tax', 'Tax Amt.')),
    charges: amount('Oth.Chg', 'Oth.Chgs', orBlank('charges', 'Oth.Chgs')),
    less: amount('LessChg', 'Less Chgs', orBlank('less', 'Less Chgs')),
    net: amount('Net Amt', 'Net Value', { width: '7rem', bold: true, phone: 'main' }),
    rate: amount('Net.Rate', 'Net Rate', { summed: false }),
    batch: textColumn('Batch No', '6rem', { shown: isDetail, paper: { exportOnly: true } }),
    expiry: textColumn('Expiry', '6rem', {
      shown: isDetail,
      text: line => formatDate(line.text.expiry),
      paper: { exportOnly: true },
    }),
  };
}

export function purchaseDiscountPaper(
  { rows, filled, total, count, marked, find }: PrintedList<ReportLine>,
  table: DiscountTable,
  search: PurchaseDiscountSearch,
  supplier: string,
): ReportPaper {
  const isDetail = search.view === 'detail';
  // Summary rows are one to a product and unit already and go as they are. Detailed rows get a
  // heading and a total around each product.
  const printed = isDetail ? purchaseDiscountPrintRows(rows, table) : rows;
  // Takes both quantities out of the grand total, so that only the other sums are printed there.
  const { qty: _, converted: __, ...amounts } = total.values;
  return {
    title: `${search.show === 'returns' ? 'PURCHASE RETURNS' : 'PURCHASE ANALYSIS'} - ${isDetail ? 'DETAILED' : 'SUMMARY'}`,
    about: supplier,
    lines: [
      { label: `Supplier Name : ${supplier}`, value: marked },
      { label: dateRangeLine(search.start_date, search.end_date) },
    ],
    choices: [find],
    columns: paperColumns(table, { hide: search.hide, filled }, printed).map(column =>
      // The quantity has no sums, since units of several products don't add up.
      column.key === 'qty'
        ? { ...column, value: (row: ReportRow) => (isGroupRow(row) ? '' : column.value(row)) }
        : column,
    ),
    rows: printed,
    // A product's total row has an empty label and a line has `undefined`. The two must stay
    // apart, or a total couldn't be told from a line by its label.
    groupLabel: (row: ReportRow) => (isGroupRow(row) ? row.label : undefined),
    groupWide: isProductHeading,
    totals: [{ label: `Total · ${counted(count, isDetail ? 'line' : 'product')}`, values: amounts }],
    emptyText: 'No purchases for these choices.',
  };
}
