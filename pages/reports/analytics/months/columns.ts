/*
 * Turns a monthly report into columns for the screen and into the settings of its printed sheet.
 * `monthlyColumns` takes the wording and the money flag from `monthlyReportKinds` and gives every
 * figure column one number format. `monthlyPaper` calls it again with whole rupees to offer a
 * narrower sheet for the money reports, and puts the period, the unit and the chosen filters into
 * words.
 */
import { financialYearMonths, type Months } from '@zarvo/values/months';
import { blankZero, formatWholeRupees } from '~/kit/figures/formats';
import { saleBillFilterNotes } from '~/kit/filters/sale-bill-filters';
import {
  type ColumnTable,
  type FigureColumn,
  figureColumn,
  paperColumns,
  serialColumn,
  totalsRow,
} from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import { monthlyFormat, monthlyReportKinds, monthlyUnitNote, nothingMonthly } from './kinds';
import { type MonthlyReport, type MonthlySearch, monthlyByOptions, type monthlySortKeys } from './route';

/**
 * The `Record` over the keys of `Months` makes the compiler ask for a title for each month.
 */
export const monthTitles: Readonly<Record<keyof Months, string>> = {
  apr: 'APR',
  may: 'MAY',
  jun: 'JUNE',
  jul: 'JULY',
  aug: 'AUG',
  sep: 'SEPT',
  oct: 'OCT',
  nov: 'NOV',
  dec: 'DEC',
  jan: 'JAN',
  feb: 'FEB',
  mar: 'MAR',
};

/**
 * The sortable columns, and two that no sort key names: the serial number and the total repeated
 * behind the months.
 */
type MonthlyTable = ColumnTable<ReportLine, (typeof monthlySortKeys)[number] | 'serial' | 'lastTotal'>;

/**
 * The columns of the months. On paper the total stands behind them, where a reader adds up; that of receipts before
 * them.
 */
export function monthlyColumns(
  report: MonthlyReport,
  rows: MonthlySearch['rows'],
  format = monthlyFormat(report, rows),
): MonthlyTable {
  const { money, rowTitle } = monthlyReportKinds[report];
  const isReceipts = report === 'receipts';
  // `??` replaces only a missing `paper`. A `false`, as the total passes outside receipts, goes
  // through and keeps that column off the paper, where `lastTotal` takes its place.
  const figure = (title: string, more: Partial<FigureColumn<ReportLine>> = {}) =>
    figureColumn(title, format, {
      redBelowZero: true,
      ...more,
      paper: more.paper ?? { comfortEm: money ? 7 : 5 },
    });
  // A month without a figure is left blank in the rows, while the totals row writes its zero out.
  const months = financialYearMonths.map(month => [
    month,
    figure(monthTitles[month], {
      width: money ? '6.5rem' : '5.25rem',
      format: blankZero(format),
      formatTotal: format,
    }),
  ]);
  const total = { width: money ? '7.25rem' : '5.25rem', bold: true, phone: 'main' } as const;
  return {
    serial: serialColumn(),
    item: {
      title: rowTitle(rows),
      width: 'minmax(13rem, 1fr)',
      fill: true,
      // The line's own key for the name is `name`, not `item`, so the column has to be told where
      // its text comes from.
      text: line => line.name,
      paper: {
        title: isReceipts ? 'Name of the Customer' : paperRowTitle(report, rows),
        minEm: 10,
        maxEm: 22,
      },
    },
    total: figure('Total', { ...total, paper: isReceipts && { title: 'Total Amount', comfortEm: 7 } }),
    ...(Object.fromEntries(months) as Record<keyof Months, FigureColumn<ReportLine>>),
    lastTotal: figure('TOTAL', {
      shown: !isReceipts,
      screen: false,
      bold: true,
      // The lines carry no figure called `lastTotal`, so this column reads the one called `total`.
      figure: line => line.figures.total ?? 0,
    }),
  };
}

/**
 * Receipts never get here, as `monthlyColumns` gives them a title of their own. 'Product group'
 * becomes 'PRODUCT GROUP'.
 */
function paperRowTitle(report: MonthlyReport, rows: MonthlySearch['rows']): string {
  return report === 'customers' ? 'CUSTOMER NAME' : monthlyReportKinds[report].rowTitle(rows).toUpperCase();
}

interface MonthlyPaper {
  report: MonthlyReport;
  search: MonthlySearch;
  /** The name of the chosen category; empty without one. */
  category: string;
  /**
   * The supplier as it is to be read on paper; empty prints as '* All'.
   */
  supplier: string;
  /**
   * Printed as they stand, so these must be names, whereas `search.party` holds ids for customers.
   */
  parties: readonly string[];
}

export function monthlyPaper(
  printed: PrintedList<ReportLine>,
  { report, search, category, supplier, parties }: MonthlyPaper,
): ReportPaper {
  const { marked, find, order, totals, total } = printed;
  const { rows, returns, by, mfr, group, start_date, end_date } = search;
  const { printTitle, money } = monthlyReportKinds[report];
  const isTechnical = rows === 'technical';
  const grouping = monthlyByOptions.find(({ value }) => value === by)?.label ?? '';
  // Empty for rupees. Products thus have both a returns note and a unit, and the unit moves to a
  // line of its own; purchases have the unit alone, and it stands beside the dates.
  const unit = monthlyUnitNote(report, rows);
  const withReturns =
    report === 'customers' || report === 'products'
      ? returns
        ? 'Including Returns - Net Sales'
        : 'Excluding Returns - Only Sales'
      : '';
  // Gives 'Company : A, B' for two names and an empty string for none.
  const named = (title: string, names: readonly string[]) =>
    names.length ? `${title} : ${names.join(', ')}` : '';
  // Used only when the figures are money; quantities get no narrower sheet.
  const inRupees = monthlyColumns(report, rows, formatWholeRupees);
  return {
    title: printTitle(rows),
    narrower: money
      ? {
          note: 'Amounts in whole rupees',
          columns: paperColumns(inRupees, search, printed.shown),
          totals: [totalsRow(inRupees, { totals, totalLabel: total.label })],
        }
      : undefined,
    lines: [
      { label: dateRangeLine(start_date, end_date), value: withReturns || unit },
      ...[withReturns && unit, marked].filter(Boolean).map(label => ({ label })),
    ],
    choices: [
      named('Company', mfr),
      isTechnical ? `Category : ${category || '* All'}` : '',
      report === 'purchases' ? `Supplier : ${supplier || '* All'}` : '',
      named(money ? grouping : 'Group', group),
      named(isTechnical ? 'Technical' : 'Customer', parties),
      ...saleBillFilterNotes(search),
      money ? `Grouped by ${grouping.toLowerCase()}` : '',
      find,
      order,
    ],
    emptyText: nothingMonthly(report, rows, 'these choices'),
  };
}
