import type { DayPurchases, DaySales } from '@zarvo/native-contract/books/reports/analytics/day-to-day';
import { formatDate } from '@zarvo/values/format';
import { groupBy } from '@zarvo/values/group-by';
import { monthName, monthPeriodWithin } from '@zarvo/values/months';
import { sumColumns } from '~/kit/report/column-sums';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type DayTradeSearch, dayTradeSortKeys } from './route';

/** The trade of a day or a month, in rupees. */
export interface DayTradeRow extends ReportLine {
  /** The first day that the row tells of. */
  from: string;
  to: string;
}

export function salesDayRow(day: DaySales): DayTradeRow {
  const { credit_sales: credit, cash_sales: cash, card_sales: card, total_sales: total } = day;
  return dayRow(day.date, { credit, cash, card, total });
}

export function purchasesDayRow(day: DayPurchases): DayTradeRow {
  const { credit_purchases: credit, cash_purchases: cash } = day;
  return dayRow(day.date, { credit, cash, card: day.card_purchases, total: day.total_purchases });
}

function dayRow(date: string, figures: ReportLine['figures']): DayTradeRow {
  return { ...line(date, formatDate(date), figures), from: date, to: date };
}

/** A line of the list. Its text `label` sorts the rows by date, whatever they are called. */
function line(id: string, name: string, figures: ReportLine['figures']): ReportLine {
  return { kind: 'line', id, item: '', name, text: { label: id, year: id.slice(0, 4) }, figures };
}

export function buildDayTradeRows(
  days: readonly DayTradeRow[],
  { view, sort }: Pick<DayTradeSearch, 'view' | 'sort'>,
  start: string,
  end: string,
  table: ColumnTable<DayTradeRow>,
): ReportModelResult<DayTradeRow> {
  const found = buildVariantView(view === 'month' ? monthRows(days, start, end, table) : days, {
    sort,
    sortKeys: dayTradeSortKeys,
    table,
  });
  // Most shops take no cards or wallets.
  return { ...found, filled: { card: filledBy(days, days, ({ figures }) => figures.card !== 0) } };
}

/** One row for each month. It opens on the month's bills within the period, as it shows them. */
function monthRows(
  days: readonly DayTradeRow[],
  start: string,
  end: string,
  table: ColumnTable<DayTradeRow>,
): DayTradeRow[] {
  const months = groupBy(days, day => day.id.slice(0, 7));
  return Array.from(months, ([month, ofMonth]) => {
    const period = monthPeriodWithin(month, start, end);
    const name = monthName(month).toUpperCase();
    return {
      ...line(month, name, sumColumns(table, ofMonth)),
      from: period.start,
      to: period.end,
    };
  });
}
