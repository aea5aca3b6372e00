/*
 * Checks in both orders what paper prints for a further receipt, and that the note below the table
 * gives the damage. The rows go through the same steps as in the screen: the parsed search,
 * buildDailyStockLines with the real columns, then dailyStockPaper by way of printedReports.
 */
import type { DailyStockRow } from '@zarvo/native-contract/books/reports/stock/daily-stock';
import { expect, test } from 'vitest';
import { printedReports } from '~/kit/report/list-prints';
import { dailyStockColumns, dailyStockPaper } from './columns';
import { buildDailyStockLines } from './model';
import { parseDailyStockSearch } from './route';

/**
 * Serial 1 is the item's own row and a higher serial a further receipt. The damage of 4 is on the
 * first row alone, so the sum over both is 4.
 */
const line = (serial: number, [opening, inward, total, outward, closing]: number[]): DailyStockRow => ({
  ...{ serial, detail: serial > 1, item_id: 'corax', item_name: 'Corax', company_name: '', reference: '' },
  ...{ party_name: '', batch_number: '', manufactured: '', expiry: '', invoice_id: '', mrp: 0 },
  ...{ opening_stock: opening ?? 0, inward: inward ?? 0, total: total ?? 0, outward: outward ?? 0 },
  ...{ closing_stock: closing ?? 0, damage: serial > 1 ? 0 : 4 },
});

const FIGURES = ['opening', 'inward', 'total', 'outward', 'closing'];

// By name the zeros of opening, outward and closing come out blank, as the item's own line tells
// them; by company the outward of 0 is printed.
test.each([
  ['alphabetical', [0, 40, 349, 0, 0], ['', '40', '349', '', '']],
  ['company', [305, 40, 345, 0, 345], ['305', '40', '345', '0', '345']],
])('in the order "%s" paper has of a further receipt what it adds', (order, second, printed) => {
  const search = parseDailyStockSearch({ order });
  const view = buildDailyStockLines(
    [line(1, [219, 86, 305, 9, 332]), line(2, second)],
    search,
    dailyStockColumns,
  );
  const [paper] = printedReports(
    {
      ...{ title: 'Daily Stock Statement', things: 'lines', table: dailyStockColumns, view, search },
      ...{ sortKeys: [], hasHeadings: true, emptyText: '' },
    },
    list => [dailyStockPaper(list, { search, category: 'PESTICIDES', company: new Map() })],
  );
  // The further receipt is the last row in either order, also where a company heading stands above
  // the lines.
  const figures = paper?.columns.filter(({ key }) => FIGURES.includes(key));
  expect(figures?.map(column => column.value(paper?.rows.at(-1)))).toEqual(printed);
  expect(paper?.totals).toEqual([{ label: 'Damage in this period: 4', values: {} }]);
});
