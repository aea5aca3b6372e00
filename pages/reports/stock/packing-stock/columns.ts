/*
 * Describes how the packing stock list looks on screen and on paper. The column table follows the
 * chosen order and also carries the widths and titles for print. The head of the printed page is
 * built apart from it, out of the search choices, so a printout names the date, the order and the
 * filters behind it.
 */
import { formatReportQuantity } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import {
  type PackingStockOrder,
  type PackingStockSearch,
  packingStockOrderOptions,
  type packingStockSortKeys,
} from './route';

/** The columns of the list, without the one that heads the groups. */
export function packingStockColumns(
  order: PackingStockOrder,
): ColumnTable<ReportLine, (typeof packingStockSortKeys)[number]> {
  // Each `shown` test pairs with the field the model groups by: with 'company' the manufacturer is
  // off, while packing and technical name stay on. A hidden column keeps its key, so the table has
  // the same five keys in each order.
  return {
    item: {
      title: 'Product',
      width: 'minmax(14rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: { minEm: 12, maxEm: 26 },
    },
    packing: textColumn('Packing', '7rem', { shown: order !== 'alphabetical', paper: { kind: 'code' } }),
    closing: figureColumn('Cl. stock', formatReportQuantity, {
      bold: true,
      phone: 'main',
      paper: { title: 'Clos.Stk', groupText: () => '' },
    }),
    manufacturer: textColumn('Manufacturer', 'minmax(12rem, 0.4fr)', {
      shown: order !== 'company',
      muted: true,
      phone: 'late',
      paper: { minEm: 6, maxEm: 12 },
    }),
    technical: textColumn('Technical name', '14rem', {
      shown: order !== 'technical',
      muted: true,
      phone: 'late',
      paper: { title: 'Technical Name', minEm: 6, maxEm: 14 },
    }),
  };
}

export function packingStockPaper(
  { marked, find }: Pick<PrintedList<ReportLine>, 'marked' | 'find'>,
  { date, order, mfr, tech, pack }: PackingStockSearch,
): ReportPaper {
  // Taken from the options of the select, so paper and screen use the same words: 'company' prints
  // as "Company wise order".
  const orderLabel = packingStockOrderOptions.find(({ value }) => value === order)?.label;
  // An empty list gives '', so a filter that is not set adds no words. Two packings give "Packing
  // : 1 LTR, 500 ML".
  const named = (label: string, names: readonly string[]) =>
    names.length ? `${label} : ${names.join(', ')}` : '';
  // The date line gets no start, because the stock is that of a single day.
  return {
    title: 'PACK WISE STOCK STATEMENT',
    lines: [{ label: dateRangeLine(undefined, date), value: marked }],
    choices: [
      order === 'alphabetical' ? '' : `${orderLabel} order`,
      named('Manufacturer', mfr),
      named('Technical', tech),
      named('Packing', pack),
      find,
    ],
    totals: [],
    emptyText: 'No stock in these packings.',
  };
}
