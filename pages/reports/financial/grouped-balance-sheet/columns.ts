/*
 * Describes the columns of the grouped balance sheet and the parts of its print that go beyond
 * them. The chosen view decides the titles, whether schedules have a column and how the headings
 * read on paper. The paper takes its totals from the list, and the difference and the notes from
 * the caller.
 */
import { formatAmountOrBlank, formatFixedAmount } from '~/kit/figures/formats';
import type { ColumnTable, FigureColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { type GroupedBalanceSheetLine, scheduleText } from './model';
import {
  type GroupedBalanceSheetSearch,
  type GroupedBalanceSheetView,
  type groupedBalanceSheetHideable,
  groupedBalanceSheetViews,
} from './route';

/**
 * Joins the hideable columns to the fixed ones, so a new hideable key has to get a column here
 * before the table compiles.
 */
type ColumnKey = (typeof groupedBalanceSheetHideable)[number] | 'name' | 'credit' | 'debit';

export function groupedBalanceSheetColumns(
  view: GroupedBalanceSheetView,
  lines: readonly GroupedBalanceSheetLine[],
): ColumnTable<GroupedBalanceSheetLine, ColumnKey> {
  return {
    name: {
      title: view === 'groups' ? 'Account group' : 'Account',
      width: 'minmax(18rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: { title: view === 'groups' ? 'Particulers' : 'A/c Name', minEm: 16 },
    },
    schedule: {
      title: 'Schedule',
      width: '6rem',
      shown: view !== 'accounts' && lines.some(line => scheduleText(line) !== ''),
      text: scheduleText,
      paper: { title: 'Shedule', kind: 'code' },
    },
    credit: figureColumn('Credit', line => line.credit),
    debit: figureColumn('Debit', line => line.debit),
  };
}

/**
 * Credit and debit share this, so they cannot drift apart in width or format. Body cells and
 * totals use different formatters.
 */
function figureColumn(
  title: string,
  figure: (line: GroupedBalanceSheetLine) => number,
): FigureColumn<GroupedBalanceSheetLine> {
  return {
    title,
    width: '11rem',
    figure,
    format: formatAmountOrBlank,
    formatTotal: formatFixedAmount,
    paper: { comfortEm: 9 },
  };
}

interface GroupedBalanceSheetNotes {
  closingStock: string;
  /** Above zero where the debit side is larger. */
  difference: number;
  /**
   * Printed after the name of the view, among the choices.
   */
  notes: readonly string[];
}

export function groupedBalanceSheetPaper(
  { total }: Pick<PrintedList<GroupedBalanceSheetLine>, 'total'>,
  { as_on_date, view }: GroupedBalanceSheetSearch,
  { closingStock, difference, notes }: GroupedBalanceSheetNotes,
): ReportPaper {
  const amount = formatFixedAmount(Math.abs(difference));
  // Zero would fall to credit here, but the totals below leave the row out when there is no
  // difference.
  const heavierSide = difference > 0 ? 'debit' : 'credit';
  return {
    title: 'BALANCE SHEET',
    lines: [{ label: dateRangeLine(undefined, as_on_date), value: closingStock }],
    choices: [
      ...groupedBalanceSheetViews.filter(({ value }) => value === view).map(({ label }) => label),
      ...notes,
    ],
    // Only the schedules view adds the note: a group "Loans" with schedule 4 prints as "Loans
    // (4)", and without a schedule as "Loans". `undefined` marks a row that is no heading.
    groupLabel: (row: ReportRow<GroupedBalanceSheetLine>) => {
      if (!isGroupRow(row)) return undefined;
      return view === 'schedules' && row.note ? `${row.label} (${row.note})` : row.label;
    },
    totals: [
      { ...total, label: 'Totals :' },
      ...(difference ? [{ label: `Difference : ${amount} (${heavierSide} more)`, values: {} }] : []),
    ],
  };
}
