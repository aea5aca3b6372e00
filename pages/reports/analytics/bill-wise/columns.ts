/*
 * Describes the columns of the bill reports and puts together their printed page. The same column
 * table serves the screen, the sorting and the paper, so its keys have to agree with the sort keys
 * of the route. For paper the rows first get their day totals, and the columns are then made from
 * those very rows.
 */
import { counted } from '@zarvo/values/format';
import { formatReportAmount } from '~/kit/figures/formats';
import { saleBillFilterNotes } from '~/kit/filters/sale-bill-filters';
import { type ColumnTable, figureColumn, paperColumns, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { type BillWiseLine, billWisePrintRows, isDayHeading } from './model';
import { type BillWiseSearch, billWiseChannelOptions, type billWiseSortKeys } from './route';
import { type BillWiseKind, billWiseTitles } from './titles';

type BillWiseTable = ColumnTable<BillWiseLine, (typeof billWiseSortKeys)[number]>;

/**
 * The city is a column for sales alone. The party title comes from the caller, as it depends on
 * the kind and on whether returns are shown.
 */
export function billWiseColumns(kind: BillWiseKind, party: string): BillWiseTable {
  return {
    bill: textColumn('Inv.No', '9rem', { paper: { title: 'Inv.No.', kind: 'code' } }),
    item: {
      title: party,
      width: 'minmax(14rem, 1fr)',
      fill: true,
      // The column is called item but shows the name of the party; the item of a bill line is an
      // empty text.
      text: line => line.name,
      groupCell: ({ label, count }) => `${label} (${counted(count, 'bill')})`,
      paper: { minEm: 14, maxEm: 30 },
    },
    city: textColumn('City', '10rem', { shown: kind === 'sales' }),
    amount: figureColumn('Bill Amt', formatReportAmount, {
      width: '9rem',
      phone: 'main',
      paper: { title: 'Bill Value', comfortEm: 7 },
    }),
  };
}

interface BillWisePaper {
  kind: BillWiseKind;
  search: BillWiseSearch;
  table: BillWiseTable;
  category: string;
  /** The names of the chosen series. */
  series: readonly string[];
}

export function billWisePaper(
  { shown, marked, find, order }: Pick<PrintedList<BillWiseLine>, 'shown' | 'marked' | 'find' | 'order'>,
  { kind, search, table, category, series }: BillWisePaper,
): ReportPaper {
  const { print, dayTotal } = billWiseTitles(kind, search.returns);
  const printed = billWisePrintRows(shown, dayTotal);
  // The channel has a value for every kind of report, so the kind is checked again below before it
  // is printed.
  const channel = billWiseChannelOptions.find(({ value }) => value === search.channel)?.label;
  return {
    title: print,
    lines: [
      { label: dateRangeLine(search.start_date, search.end_date), value: `Category : ${category}` },
      ...(marked ? [{ label: marked }] : []),
    ],
    choices: [
      ...(kind === 'purchases' ? [] : saleBillFilterNotes(search)),
      (kind === 'daily' && channel) || '',
      series.length ? `Series : ${series.join(', ')}` : '',
      find,
      order,
    ],
    columns: paperColumns(table, search, printed),
    rows: printed,
    // Day headings and day totals are both group rows and both get a label, but only the headings
    // run across the page; isDayHeading tells them apart by the start of their id.
    groupLabel: (row: ReportRow<BillWiseLine>) => (isGroupRow(row) ? row.label : undefined),
    groupWide: isDayHeading,
    emptyText: 'No bills for these choices.',
  };
}
