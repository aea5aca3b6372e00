/*
 * Shapes the day or month trade list for the screen and for paper. The column table and the print
 * heading both follow the kind of trade, the view and the returns flag, and both take their
 * wording from one record of names. The table built here also goes to the model, which sums months
 * through it, so its figure keys have to match the figures of the rows.
 */
import { formatReportAmount } from '~/kit/figures/formats';
import { saleBillFilterNotes } from '~/kit/filters/sale-bill-filters';
import { type ColumnTable, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { DayTradeRow } from './model';
import type { DayTradeSearch, dayTradeSortKeys } from './route';

export type DayTradeKind = 'sales' | 'purchases';

export const dayTradeNames = { sales: 'Sales', purchases: 'Purchases' } as const;

/**
 * Builds the columns anew for each combination of kind, view and returns. The year column is in
 * the table for both views and is merely not shown by day, which is why its key is allowed beside
 * the sort keys.
 */
export function dayTradeColumns(
  kind: DayTradeKind,
  { view, returns }: Pick<DayTradeSearch, 'view' | 'returns'>,
): ColumnTable<DayTradeRow, (typeof dayTradeSortKeys)[number] | 'year'> {
  const isMonth = view === 'month';
  const noun = returns ? 'Returns' : dayTradeNames[kind];
  // The money columns share one format and width, so that they line up; the total spreads the
  // result and adds its own emphasis.
  const amount = (title: string) =>
    figureColumn(title, formatReportAmount, { width: '10rem', paper: { comfortEm: 7 } });
  return {
    label: {
      title: isMonth ? 'Month' : 'Trn.Date',
      width: '9rem',
      fill: true,
      // The cell shows the row's name, while the row's `text.label` holds the sortable id, such as
      // 2025-06.
      text: row => row.name,
      paper: isMonth ? { minEm: 8, maxEm: 12 } : { kind: 'code', minEm: 6, maxEm: 12 },
    },
    year: textColumn('Year', '4rem', { shown: isMonth, paper: { kind: 'code' } }),
    credit: amount(`Credit ${noun}`),
    cash: amount(`Cash ${noun}`),
    card: amount('Card/Vallet'),
    total: { ...amount(`Total ${noun}`), bold: true, phone: 'main' },
  };
}

/**
 * Read as kind, then view, then bills or returns: purchases by month with returns on gives "MONTH
 * WISE PURCHASE RETURNS SUMMARY". A view added to `dayTradeViews` needs its titles under both
 * kinds.
 */
const PRINT_TITLES = {
  sales: {
    day: { bills: 'DAY WISE SALES SUMMARY', returns: 'DAY WISE SALES RETURNS' },
    month: { bills: 'MONTH WISE SALES SUMMARY', returns: 'MONTH WISE SALE RETURNS SUMMARY' },
  },
  purchases: {
    day: { bills: 'DAY WISE PURCHASES SUMMARY', returns: 'DAY WISE PURCHASES RETURNS SUMMARY' },
    month: { bills: 'MONTH WISE PURCHASES SUMMARY', returns: 'MONTH WISE PURCHASE RETURNS SUMMARY' },
  },
} as const;

/**
 * The period and tax lines are printed for both kinds, but bill filter notes go on sales alone,
 * since purchases are asked for without those filters. The total keeps the figures it is given and
 * has just its label replaced.
 */
export function dayTradePaper(
  { total, order }: Pick<PrintedList<DayTradeRow>, 'total' | 'order'>,
  kind: DayTradeKind,
  search: DayTradeSearch,
  /** The name of the chosen category; empty for all. */
  category: string,
): ReportPaper {
  const { view, returns, tax, start_date, end_date } = search;
  return {
    title: PRINT_TITLES[kind][view][returns ? 'returns' : 'bills'],
    lines: [
      {
        label: dateRangeLine(start_date, end_date),
        value: `:: TAX ${tax === 'Y' ? 'INCLUDED' : 'EXCLUDED'} ::`,
      },
      ...(category ? [{ label: `Group : ${category}` }] : []),
    ],
    choices: [...(kind === 'sales' ? saleBillFilterNotes(search) : []), order],
    totals: [{ ...total, label: `Total ${returns ? 'Returns' : dayTradeNames[kind]}` }],
  };
}
