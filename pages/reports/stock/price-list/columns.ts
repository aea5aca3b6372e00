/*
 * Defines the columns of the price list for screen and paper, and the head of its printed page.
 * The table is a constant because no column depends on a choice, which also spares the screen a
 * memo for it. The head takes its names from the notes, which spell out the choices made in the
 * search.
 */
import { blankZero, formatReportAmount } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, serialColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import type { ReportLine } from '~/kit/report/report-view';
import type { ItemListNotes } from '../item-list-choices';
import type { ItemListSearch } from '../item-list-search';
import type { priceListSortKeys } from './route';

/**
 * The serial number is a column but no sort key, so it is added to the sort keys here.
 */
type ColumnKey = 'serial' | (typeof priceListSortKeys)[number];

/**
 * The model sets a missing price before tax to 0, which this format leaves blank.
 */
const formatPrice = blankZero(formatReportAmount);

/**
 * The three prices have `summed: false`, since adding up the prices of different items gives no
 * useful figure.
 */
export const priceListColumns: ColumnTable<ReportLine, ColumnKey> = {
  serial: serialColumn(),
  code: textColumn('Code', '6.5rem', {
    muted: true,
    phone: 'late',
    paper: { kind: 'code', minEm: 4, maxEm: 8 },
  }),
  item: {
    title: 'Product',
    width: 'minmax(14rem, 1fr)',
    fill: true,
    text: line => line.name,
    paper: { minEm: 12, maxEm: 26 },
  },
  packing: textColumn('Packing', '7rem', { paper: { kind: 'code', minEm: 4, maxEm: 8 } }),
  inclusive: figureColumn('Inclusive', formatPrice, { bold: true, summed: false, phone: 'main' }),
  exclusive: figureColumn('Exclusive', formatPrice, { summed: false }),
  mrp: figureColumn('M.R.P.', formatPrice, { summed: false }),
};

export function priceListPaper(
  { marked, find }: Pick<PrintedList<ReportLine>, 'marked' | 'find'>,
  { category }: Pick<ItemListSearch, 'category'>,
  notes: ItemListNotes,
): ReportPaper {
  // An empty company note prints as "ALL". The category and group lines stay empty unless chosen,
  // and for the category the search decides this while the notes give the words.
  return {
    lines: [{ label: `Company Name : ${notes.companies || 'ALL'}`, value: marked }],
    choices: [category && `Category : ${notes.category}`, notes.groups && `Group : ${notes.groups}`, find],
    totals: [],
    emptyText: 'No items to list.',
  };
}
