/*
 * Turns the sales of one stock group into report lines, an on-screen table and a printed paper.
 * The rows become lines first, the search text then narrows them, and the shared variant view
 * sorts what is left. The keys that saleLine writes into text and figures must match the keys of
 * the table, as the date columns look up their value by column key.
 */
import type { GroupBatchSale } from '@zarvo/native-contract/books/reports/analytics/group-batch-sales';
import { formatBatchDate } from '@zarvo/values/batch-dates';
import { counted } from '@zarvo/values/format';
import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import { formatReportQuantity } from '~/kit/figures/formats';
import { saleBillFilterNotes } from '~/kit/filters/sale-bill-filters';
import { filledBy } from '~/kit/report/filled';
import { type ColumnTable, figureColumn, serialColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type GroupBatchSalesSearch, groupBatchSalesSortKeys } from './route';

export function buildGroupBatchSales(
  rows: readonly GroupBatchSale[],
  { q, sort }: Pick<GroupBatchSalesSearch, 'q' | 'sort'>,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  const lines = rows.map(saleLine);
  const found = lines.filter(reportLineMatcher(q));
  // A text counts as filled when it is truthy, so null and an empty string are both blank. The
  // full and the narrowed lines both go in.
  const filledText = (key: string) => filledBy(lines, found, ({ text }) => Boolean(text[key]));
  const view = buildVariantView(found, {
    sort,
    sortKeys: groupBatchSalesSortKeys,
    table,
    // A comparison that gives 0 hands over to the next: two bills of one customer on one day end
    // up ordered by bill number. Dates are compared as they came, not as the columns write them.
    fallback: (a, b) =>
      compareText(a.name, b.name) ||
      compareCodeOrder(a.text.date ?? '', b.text.date ?? '') ||
      compareText(a.text.bill ?? '', b.text.bill ?? ''),
  });
  // These are the optional columns of the route except 'serial', which has no text of its own to
  // test.
  const filled = {
    product: filledText('product'),
    manufactured: filledText('manufactured'),
    expiry: filledText('expiry'),
  };
  return { ...view, filled };
}

/**
 * The bill falls back to the book reference when the invoice number is null or empty. The
 * product's id and the hidden invoice id aren't shown as text; the screen needs them to open the
 * ledger or the bill.
 */
function saleLine(row: GroupBatchSale): ReportLine {
  const { date, packing, batch, manufactured, expiry } = row;
  return {
    kind: 'line',
    id: row.id,
    item: row.product_id,
    name: row.party_name.trim(),
    text: {
      bill: row.invoice_number || row.book_reference,
      product: row.product_name,
      date,
      packing,
      batch,
      manufactured,
      expiry,
    },
    hidden: { invoice: row.invoice_id },
    figures: { qty: row.quantity },
  };
}

/**
 * Takes the column's key, so that one function serves the invoice, manufacturing and expiry dates.
 */
const day = (line: ReportLine, key: string) => formatBatchDate(line.text[key]);

export const groupBatchSalesTable: ColumnTable<
  ReportLine,
  (typeof groupBatchSalesSortKeys)[number] | 'serial'
> = {
  serial: serialColumn(),
  item: {
    title: 'Customer',
    width: 'minmax(14rem, 1fr)',
    fill: true,
    // The customer is the line's name and has no entry in its text record, so the column needs its
    // own reader.
    text: line => line.name,
    paper: { title: 'Customer Name', minEm: 12, maxEm: 24 },
  },
  bill: textColumn('Inv. no', '7.5rem', { paper: { title: 'Inv.No.' } }),
  date: textColumn('Inv. date', '6rem', { text: day, paper: { title: 'Inv.Date', kind: 'code' } }),
  product: textColumn('Product', '13rem', { paper: { minEm: 8, maxEm: 14 } }),
  packing: textColumn('Packing', '6.5rem'),
  qty: figureColumn('Units', formatReportQuantity, { width: '5.5rem', phone: 'main' }),
  batch: textColumn('Batch', '7rem', { paper: { title: 'Bat.No.' } }),
  manufactured: textColumn('Mfg.', '6rem', {
    text: day,
    paper: { kind: 'code' },
  }),
  expiry: textColumn('Expiry', '6rem', {
    text: day,
    paper: { title: 'Exp.', kind: 'code' },
  }),
};

/**
 * The label comes after the spread of the total, so that it replaces the one the total brought
 * along.
 */
export function groupBatchSalesPaper(
  { total, count, marked, find }: Pick<PrintedList<ReportLine>, 'total' | 'count' | 'marked' | 'find'>,
  search: GroupBatchSalesSearch,
  group: string,
): ReportPaper {
  return {
    about: group,
    lines: [
      {
        label: (
          <>
            Product Group : <b>{group}</b>
          </>
        ),
        value: marked,
      },
      { label: dateRangeLine(search.start_date, search.end_date) },
    ],
    choices: [...saleBillFilterNotes(search), find],
    totals: [{ ...total, label: `Total · ${counted(count, 'line')}` }],
    emptyText: 'No sales for these choices.',
  };
}
