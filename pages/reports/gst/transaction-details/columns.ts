/*
 * Lays out the list of GST detail lines, both as columns on the screen and as a printed paper. The
 * columns read the texts and figures that a line works out for itself, and many carry a second,
 * paper-only title or width. The paper takes its heading from the chosen kind, its period and
 * choices from the search, and its totals from the list that is being printed. The test for sale
 * filters is shared with the screen, so that the fields, the request and the printed notes agree.
 */
import { counted, formatDate } from '@zarvo/values/format';
import { formatReportAmount, formatReportQuantity } from '~/kit/figures/formats';
import { saleBillFilterNotes } from '~/kit/filters/sale-bill-filters';
import { type ColumnTable, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import {
  findSalesPurchaseDetailsKind,
  type SalesPurchaseDetailsSearch,
  type salesPurchaseDetailsSortKeys,
} from './route';

/**
 * The receipt day has a column but is no sort key, so it is added here to the keys taken from the
 * route.
 */
type ColumnKey = (typeof salesPurchaseDetailsSortKeys)[number] | 'received';

/**
 * `more` is spread last, so a column can add to these settings or replace them, as the price does
 * with `summed: false`: adding up unit prices would mean nothing.
 */
const amount = (title: string, width: string, paper: string, more = {}) =>
  figureColumn(title, formatReportAmount, { width, paper: { title: paper }, ...more });

export const salesPurchaseDetailsColumns: ColumnTable<ReportLine, ColumnKey> = {
  date: textColumn('Date', '6.5rem', {
    text: ({ text }) => formatDate(text.date),
    paper: { kind: 'code' },
  }),
  received: textColumn('Recd.', '6.5rem', {
    text: ({ text }) => formatDate(text.received),
    paper: { title: 'Recd.Date', kind: 'code' },
  }),
  invoice: textColumn('Inv.No', '8rem', { paper: { title: 'Invoice No.', kind: 'code' } }),
  gstin: textColumn('GSTIN', '10.75rem', { paper: { kind: 'code' } }),
  item: {
    title: 'Item name',
    width: 'minmax(14rem, 1fr)',
    fill: true,
    // Shows `name`, the product, because `item` on a line holds the id of its bill.
    text: ({ name }) => name,
    paper: { title: 'Product Name', minEm: 12, maxEm: 26 },
  },
  category: textColumn('Category', '8.5rem', { paper: { minEm: 5, maxEm: 10 } }),
  qty: figureColumn('Units', formatReportQuantity, { width: '5.5rem', paper: { title: 'Quantity' } }),
  price: amount('Price', '7rem', 'Price', { summed: false }),
  gross: amount('Gross', '8rem', 'Gross'),
  discount: amount('Disc.', '7rem', 'Disc.'),
  taxable: amount('Gr.Amt.', '8.5rem', 'Gr.Amt.', { bold: true }),
  cgst: amount('CGST Amt', '6.75rem', 'CGST'),
  sgst: amount('SGST Amt', '6.75rem', 'SGST'),
  igst: amount('IGST Amt', '6.75rem', 'IGST'),
  gst: amount('GST Amt', '7.5rem', 'G S T Amt'),
  total: amount('Tot.Amt', '8.5rem', 'Total Amt', { bold: true }),
};

export function salesPurchaseDetailsPaper(
  { total, count, marked, find }: PrintedList<ReportLine>,
  categoryName: string,
  search: SalesPurchaseDetailsSearch,
): ReportPaper {
  // The search can still hold payment and registration filters while purchases are shown, so their
  // notes are printed only for the kinds they apply to. In the totals the label comes after the
  // spread and so replaces one that `total` may bring.
  const { start_date, end_date, type } = search;
  return {
    title: findSalesPurchaseDetailsKind(type).paper,
    lines: [{ label: dateRangeLine(start_date, end_date), value: `Category : ${categoryName}` }],
    choices: [...(hasSaleFilters(type) ? saleBillFilterNotes(search) : []), marked, find],
    totals: [{ ...total, label: `Totals · ${counted(count, 'line')}` }],
  };
}

/** Whether the list can be narrowed by payment and registration, which only sales and their returns can. */
export function hasSaleFilters(type: SalesPurchaseDetailsSearch['type']): boolean {
  return type === 'sales' || type === 'sales-returns';
}
