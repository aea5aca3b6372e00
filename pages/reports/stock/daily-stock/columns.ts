/*
 * Lays out the daily stock lines as columns for screen and paper, and builds the heading, notes
 * and totals of the printed statement. The column table is one constant for both orders, so what
 * differs between them comes in through the flags on each line. The paper is put together for each
 * print from the search, the category's name and the company's particulars. Inward and outward are
 * summed; opening, total and closing are balances, and adding them over several lines of one item
 * would count the same stock again.
 */
import { blankZero, formatReportAmount, formatReportQuantity } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import { boldEnding } from '../bold-ending';
import { damageTotals } from '../damage-note';
import { categoryLicenceLine } from '../licence-lines';
import type { DailyStockSearch, dailyStockOptionalColumns } from './route';

type ColumnKey =
  | (typeof dailyStockOptionalColumns)[number]
  | 'item'
  | 'opening'
  | 'inward'
  | 'total'
  | 'outward'
  | 'closing';

const quantity = (title: string, summed: boolean) =>
  figureColumn(title, formatReportQuantity, { width: '4.25rem', summed });
/** In the order by names, an item's own line tells these for all its receipts. */
const ofItem = (title: string, summed: boolean) => ({
  ...quantity(title, summed),
  // The flag is set when the order is not by company. A further receipt with an outward of 0
  // therefore prints blank in the order by names, and "0" under its company, where the figure
  // belongs to that line.
  isBlank: (line: ReportLine) => Boolean(line.hidden?.furtherReceipt),
});
const code = (title: string, width: string) =>
  textColumn(title, width, { muted: true, phone: 'late', paper: { kind: 'code', minEm: 5, maxEm: 12 } });

/**
 * The M.R.P. has two formats: blankZero wraps the one for the screen, while paper has its own
 * value that formats the figure without it.
 */
export const dailyStockColumns: ColumnTable<ReportLine, ColumnKey> = {
  serial: figureColumn('S.No', String, { width: '3rem', summed: false, muted: true }),
  item: {
    title: 'Item',
    width: 'minmax(13rem, 1fr)',
    fill: true,
    text: line => line.name,
    paper: { title: 'Item Name', minEm: 10, maxEm: 20 },
  },
  opening: ofItem('Op.Stk', false),
  reference: code('Inv.No.', '5.5rem'),
  party: textColumn('Supplier', 'minmax(9rem, 0.4fr)', {
    phone: 'late',
    paper: { title: 'Supplier Name', minEm: 16, maxEm: 28 },
  }),
  batch: code('Batch No.', '5.5rem'),
  mfg: code('Mfg.Dt.', '5.5rem'),
  exp: code('Exp.Dt.', '5.5rem'),
  inward: quantity('Inward', true),
  total: quantity('Total', false),
  outward: ofItem('Outward', true),
  closing: {
    ...ofItem('Cl.Stk', false),
    bold: true,
    phone: 'main',
  },
  mrp: figureColumn('M.R.P.', blankZero(formatReportAmount), {
    width: '5.25rem',
    summed: false,
    paper: { value: line => formatReportAmount(line.figures.mrp) },
  }),
};

interface DailyStockPaper {
  search: DailyStockSearch;
  /** The name of the category. */
  category: string;
  /**
   * The company's particulars by key. Without a gstin, or with one of spaces alone, the heading
   * leaves that part out.
   */
  company: ReadonlyMap<string, string>;
}

export function dailyStockPaper(
  { lines, marked, find }: Pick<PrintedList<ReportLine>, 'lines' | 'marked' | 'find'>,
  { search, category, company }: DailyStockPaper,
): ReportPaper {
  const { start_date, end_date, order } = search;
  const gstin = company.get('gstin')?.trim();
  // Drops what is false, undefined or empty before joining, so a missing GSTIN leaves the licence
  // line alone, without a separator in front of it.
  const joined = (...texts: (string | false | undefined)[]) => texts.filter(Boolean).join(' · ');
  return {
    title: 'SALES & STOCK STATEMENT',
    lines: [
      {
        label: boldEnding('Category : ', category),
        value: joined(gstin && `GSTIN : ${gstin}`, categoryLicenceLine(category, company)),
      },
      {
        label: dateRangeLine(start_date, end_date),
        value: joined(order === 'company' && `Company : ${search.company || '* All'}`, marked),
      },
    ],
    choices: [find],
    groupWide: () => true,
    totals: damageTotals(lines),
    emptyText: 'No items in this category for the period.',
  };
}
