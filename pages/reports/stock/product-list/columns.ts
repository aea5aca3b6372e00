import { blankZero, formatReportAmount, formatReportQuantity } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, serialColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import type { ItemListNotes } from '../item-list-choices';
import type { ProductListSearch, productListSortKeys } from './route';

type ColumnKey = 'serial' | 'counted' | (typeof productListSortKeys)[number];

/** Room on paper for what was counted, to be filled in by hand. */
const BLANK_TO_WRITE = '_'.repeat(14);

export function productListColumns({
  show,
  order,
}: Pick<ProductListSearch, 'show' | 'order'>): ColumnTable<ReportLine, ColumnKey> {
  const isProducts = show === 'products';
  const isBoth = show === 'both';
  const technical = textColumn('Technical name', isBoth ? 'minmax(12rem, 0.7fr)' : 'minmax(14rem, 0.7fr)', {
    shown: !isProducts,
    muted: true,
    paper: { title: 'Technical Name', minEm: 8, maxEm: isBoth ? 18 : 20 },
  });
  const company = textColumn('Company', 'minmax(11rem, 0.4fr)', {
    shown: order === 'item',
    phone: 'late',
    paper: { title: 'Company Name', minEm: 8, maxEm: 14 },
  });
  return {
    serial: serialColumn(),
    item: {
      title: isBoth ? 'Product name' : 'Product',
      width: 'minmax(14rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: { title: 'Product Name', minEm: 12, maxEm: 24 },
    },
    packing: textColumn('Packing', '7rem', {
      shown: isProducts,
      paper: { kind: 'code', minEm: 4, maxEm: 8 },
    }),
    // With both columns, the technical name stands first for an item, of which it tells more; a group is known by its
    // company.
    ...(isBoth ? { technical, company } : { company, technical }),
    closing: figureColumn('Cl. stock', formatReportQuantity, {
      shown: isProducts,
      bold: true,
      redBelowZero: true,
      phone: 'main',
      // A company's goods are of many kinds: nobody counts them together.
      paper: { title: 'Cl.St.', groupText: () => '' },
    }),
    counted: textColumn('Physical St.Position', '0', {
      shown: isProducts,
      screen: false,
      text: () => BLANK_TO_WRITE,
      paper: { kind: 'code' },
    }),
    mrp: figureColumn('M.R.P.', blankZero(formatReportAmount), {
      shown: isBoth,
      summed: false,
      phone: 'main',
      paper: { title: 'M.R.P' },
    }),
  };
}

export function productListPaper(
  { marked, find }: Pick<PrintedList<ReportLine>, 'marked' | 'find'>,
  { show, order, date }: ProductListSearch,
  notes: ItemListNotes,
): ReportPaper {
  return {
    title: 'PRODUCTS LIST',
    lines: [
      {
        label: `Category : ${notes.category}`,
        value: show === 'products' ? dateRangeLine(undefined, date) : undefined,
      },
      ...(marked ? [{ label: marked }] : []),
    ],
    choices: [
      order === 'company' ? 'Company wise' : '',
      notes.companies && `Company : ${notes.companies}`,
      notes.groups && `Group : ${notes.groups}`,
      find,
    ],
    totals: [],
    emptyText: 'No items to list.',
  };
}
