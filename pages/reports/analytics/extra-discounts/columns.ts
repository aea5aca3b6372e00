/*
 * Describes the discount list for the screen and lays out its printed form. On screen each bill is
 * a flat row with the party in a column of its own. On paper the rows are regrouped by party, so
 * the party column is dropped and the names stand as headings in the bill column. The same table
 * drives both, including the sums over each party.
 */
import { counted } from '@zarvo/values/format';
import { formatReportAmount } from '~/kit/figures/formats';
import { saleBillFilterNotes } from '~/kit/filters/sale-bill-filters';
import { type ColumnTable, figureColumn, paperColumns, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { isGroupRow, type ReportLine, type ReportRow } from '~/kit/report/report-view';
import { extraDiscountPrintRows, isPartyHeading, isReturnLine } from './model';
import { type ExtraDiscountSearch, extraDiscountSides, type extraDiscountSortKeys } from './route';

/**
 * The type column is in the table without being a sort key, so its key is added here.
 */
type DiscountTable = ColumnTable<ReportLine, (typeof extraDiscountSortKeys)[number] | 'type'>;

/**
 * The side changes just the title of the party column, and `hasExtra` just which discount leads on
 * a phone.
 */
export function extraDiscountColumns(
  side: ExtraDiscountSearch['side'],
  /** Whether any bill has a discount on top of those of its lines. */
  hasExtra: boolean,
): DiscountTable {
  // The paper title is the screen title unless a second one is given, as with "Net Amt" and "Net
  // Amount".
  const figure = (title: string, paper = title) =>
    figureColumn(title, formatReportAmount, { width: '8.5rem', paper: { title: paper, comfortEm: 7 } });
  return {
    date: textColumn('Date', '7rem', {
      // Shows the formatted day, while `text.date` keeps the date as it came in the row.
      text: line => line.text.day ?? '',
      paper: { title: 'Tr.Date', kind: 'code' },
    }),
    bill: textColumn('Inv.No.', '9rem', {
      paper: {
        minEm: 10,
        maxEm: 22,
        // The type column is not printed, so a return is marked here instead: S2 prints as "S2
        // (Return)".
        value: line => `${line.text.bill}${isReturnLine(line) ? ' (Return)' : ''}`,
      },
    }),
    type: textColumn('Type', '5rem', { paper: false }),
    item: {
      title: side === 'customer' ? 'Customer Name' : 'Supplier Name',
      width: 'minmax(14rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: false,
    },
    place: textColumn('Area Name', '10rem', { paper: { exportOnly: true } }),
    gross: figure('Gross Amt', 'Gross Amt.'),
    net: figure('Net Amt', 'Net Amount'),
    discount: { ...figure('Discount'), bold: true, phone: hasExtra ? undefined : 'main' },
    extra: { ...figure('Extra Disc'), bold: true, phone: 'main' },
  };
}

/**
 * Regroups the given rows and builds the paper's columns from the result. The closing total is the
 * one passed in; adding up the printed rows would count each party again through its heading and
 * its total line.
 */
export function extraDiscountPaper(
  { rows, filled, total, count, marked, find }: PrintedList<ReportLine>,
  table: DiscountTable,
  search: ExtraDiscountSearch,
): ReportPaper {
  // The label of the chosen side, such as "Suppliers", printed beside the dates.
  const side = extraDiscountSides.find(({ value }) => value === search.side)?.label;
  const printed = extraDiscountPrintRows(rows, table);
  // Bills give undefined, so just the group rows carry a label across the columns. Of these, party
  // headings alone are set wide; party totals are not.
  const labelOf = (row: ReportRow) => (isGroupRow(row) ? row.label : undefined);
  return {
    title: 'INVOICES - EXTRA DISCOUNTS',
    lines: [{ label: dateRangeLine(search.start_date, search.end_date), value: side }],
    choices: [marked, ...saleBillFilterNotes(search), find],
    columns: paperColumns(table, { ...search, filled }, printed).map(column =>
      // The names of the parties stand over their bills, in the column of the bills' numbers.
      column.key === 'bill' ? { ...column, fill: true } : column,
    ),
    rows: printed,
    groupLabel: labelOf,
    groupWide: isPartyHeading,
    totals: [{ ...total, label: `Totals : ${counted(count, 'bill')}` }],
    emptyText: 'No discounted bills for these choices.',
  };
}
