/*
 * Asks for the sales, receipts and returns of a period by month and turns the answer into a report
 * with one line a month. The period and the group choices go into the query, and shownQuery pairs
 * that query with the conversion of its rows. The conversion puts the figures under the same keys
 * as the amount columns, then hands lines and columns to summedView.
 */
import {
  getOutstandingMonths,
  type OutstandingMonthRow,
} from '@zarvo/native-contract/books/reports/outstanding/outstanding-detail';
import { monthName } from '@zarvo/values/months';
import { formatAmountOrBlank } from '~/kit/figures/formats';
import { summedView } from '~/kit/report/column-sums';
import { type ColumnTable, figureColumn } from '~/kit/report/list-columns';
import type { Period } from '~/kit/report/period';
import { type ShownQuery, shownQuery } from '~/kit/report/report-answer';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import { booksQuery } from '~/runtime/books/call-books';
import type { OutstandingSearch } from './route';

// The detailed statement month by month, with what all customers bought and paid.

const amount = (title: string, more = {}) =>
  figureColumn(title, formatAmountOrBlank, { width: '9.5rem', ...more });

export const MONTH_COLUMNS: ColumnTable<ReportLine, 'month' | 'sales' | 'cash' | 'bank' | 'returns'> = {
  month: {
    title: 'Month',
    width: 'minmax(10rem, 1fr)',
    fill: true,
    text: line => line.name,
    paper: { minEm: 10 },
  },
  sales: amount('Sales', { phone: 'main' }),
  cash: amount('Cash Rec.', { phone: 'main' }),
  bank: amount('Bank Rec.'),
  returns: amount('Sal. Ret.'),
};

export function outstandingMonthsQuery(
  { start, end }: Period,
  { group_by, groups }: Pick<OutstandingSearch, 'group_by' | 'groups'>,
): ShownQuery<ReportModelResult> {
  // The list of groups travels as one JSON text: NORTH and EAST become ["NORTH","EAST"], and no
  // choice becomes [].
  const query = { start_date: start, end_date: end, group_by, groups: JSON.stringify(groups) };
  return shownQuery(booksQuery(getOutstandingMonths, { query }), ({ data }) =>
    toOutstandingMonths(data.rows),
  );
}

export function toOutstandingMonths(rows: readonly OutstandingMonthRow[]): ReportModelResult {
  const lines = rows.map(({ month, sales, cash, bank, sales_returns: returns }): ReportLine => {
    // The month has to begin with its four-digit year, as the first four characters are printed
    // after the name.
    const name = `${monthName(month).toUpperCase()} ${month.slice(0, 4)}`;
    return {
      kind: 'line',
      id: month,
      item: '',
      name,
      text: {},
      figures: { sales, cash, bank, returns },
    };
  });
  return summedView(lines, MONTH_COLUMNS);
}
