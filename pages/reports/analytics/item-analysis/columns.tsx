/*
 * Holds the wording, columns and paper of the item analysis, which serves sales and purchases from
 * one table. `itemAnalysisKinds` supplies what differs between the two, and `itemAnalysisColumns`
 * lays out the lines made by the model for screen and paper at once. `itemAnalysisPaper` adds the
 * heading, the choices and the total around the printed rows.
 */
import { counted } from '@zarvo/values/format';
import { formatReportAmount, formatReportQuantity } from '~/kit/figures/formats';
import { saleBillFilterNotes } from '~/kit/filters/sale-bill-filters';
import { type ColumnTable, figureColumn, serialColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { averagePrice } from '../average-price';
import type { ItemAnalysisLine } from './model';
import type { ItemAnalysisSearch, itemAnalysisHideable, itemAnalysisSortKeys } from './route';

/**
 * `type` is sent with the query and `units` heads the quantity column on paper; the others are
 * words for the screen.
 */
export const itemAnalysisKinds = {
  sales: { title: 'Sales Analysis', type: 'SIN', units: 'Sal.Qty', noun: 'sales', openLabel: 'Sales bills' },
  purchases: {
    title: 'Purchase Analysis',
    type: 'PIN',
    units: 'Pur.Qty',
    noun: 'purchases',
    openLabel: 'Purchase bills',
  },
} as const;

export type ItemAnalysisKind = keyof typeof itemAnalysisKinds;

/**
 * `paperAmount` is a column key only: it can be neither sorted by nor hidden.
 */
type ItemAnalysisKey =
  (typeof itemAnalysisSortKeys)[number] | (typeof itemAnalysisHideable)[number] | 'paperAmount';

export function itemAnalysisColumns(kind: ItemAnalysisKind): ColumnTable<ItemAnalysisLine, ItemAnalysisKey> {
  // Shared by the screen's amount and the one on paper, so that both keep the same title, format
  // and width.
  const amount = figureColumn('Net amount', formatReportAmount, { width: '8.5rem', bold: true });
  return {
    serial: serialColumn(),
    hsn: textColumn('HSN code', '6.5rem', { paper: { title: 'HSN Code', kind: 'code' } }),
    page: textColumn('Page', '4rem', {
      // Sorts by the number from `pageOrderKey`, since as text page 12 would come before page 2.
      rank: line => line.figures.page ?? 0,
      paper: { title: 'P.No', kind: 'code' },
    }),
    item: {
      title: 'Product',
      width: 'minmax(14rem, 1fr)',
      fill: true,
      // The name is kept on the line itself and not among its texts, so the column has to fetch
      // it.
      text: line => line.name,
      paper: { title: 'Product Name', minEm: 12, maxEm: 26 },
    },
    qty: figureColumn('Units', formatReportQuantity, {
      width: '6.5rem',
      paper: { title: itemAnalysisKinds[kind].units },
    }),
    amount: { ...amount, phone: 'main', paper: false },
    rate: figureColumn('Avg. price', formatReportAmount, {
      width: '7rem',
      sums: { pricedQty: line => line.figures.pricedQty ?? 0 },
      // The price in the totals is worked out anew from the summed amount and priced units, as
      // adding or averaging the prices of lines would ignore their quantities. Lines of 100 for 10
      // units and 60 for 30 give 160 / 40 = 4, not the 6 between 10 and 2.
      ofSums: sums => averagePrice(sums.amount, sums.pricedQty),
      paper: { title: 'Avg.Price' },
    }),
    // Paper has the amount where a line reads as a sum: units at a price make the amount.
    paperAmount: {
      ...amount,
      // Lines have no figure named `paperAmount`, so the column must point to `amount`.
      figure: line => line.figures.amount ?? 0,
      screen: false,
      paper: { title: 'Net Amount' },
    },
  };
}

export function itemAnalysisPaper(
  { marked, find, order, total, count }: Omit<PrintedList<ItemAnalysisLine>, 'rows' | 'totals'>,
  kind: ItemAnalysisKind,
  search: ItemAnalysisSearch,
  category: string,
): ReportPaper {
  // The filters of sale bills are noted for sales alone; an address for purchases may hold them
  // too, but its query does not send them.
  return {
    lines: [
      {
        label: dateRangeLine(search.start_date, search.end_date),
        value: ['Category : ', <b key="name">{category}</b>],
      },
    ],
    choices: [...(kind === 'sales' ? saleBillFilterNotes(search) : []), marked, find, order],
    totals: [{ ...total, label: `Totals · ${counted(count, 'product')}` }],
    emptyText: 'No products for these choices.',
  };
}
