/*
 * Shows the stock of all items over a period and narrows it down on the screen. One query by
 * product brings the rows for the dates; the category, the summary, the zero balances, the find
 * text and the sort are then applied in buildDepartmentStock. The category of an item comes from
 * the separate list of items, so the view needs both answers.
 */
import { getDepartmentStock } from '@zarvo/native-contract/books/reports/stock/inspected-stock';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { useMemo } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { booksQuery } from '~/runtime/books/call-books';
import { boldEnding } from '../bold-ending';
import { ItemStockScreen } from '../item-stock-screen';
import { CategoryPeriodFields } from '../stock-fields';
import { stateWithItems, useBareItems, useCategories } from '../stock-items';
import { departmentStockColumns } from './columns';
import { buildDepartmentStock } from './model';
import {
  departmentStockHideable,
  departmentStockSortKeys,
  parseDepartmentStockSearch,
  AppReportsStockReportsDepartmentStockRoute as Route,
} from './route';

/**
 * Kept outside the component so that rows stays the same array between renders while there is no
 * answer.
 */
const NO_ROWS: StockRow[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { category, summary, zero, q, sort } = search;
  const patch = useSearchPatch(parseDepartmentStockSearch);
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const items = useBareItems();
  // Maps an item's id to its particulars, from which the view reads the category.
  const { info } = items;
  const { categories, nameOf } = useCategories();
  // Rows at zero are always asked for and filtered afterwards, so ticking "Zero balances" changes
  // the list without a new query. The category is not part of the query for the same reason.
  const query = { start_date: start, end_date: end, include_zero: true, group_by: 'product' } as const;
  // The second argument is false until both dates are known; no category is needed, as the list
  // can show all.
  const { answer, state } = useReportAnswer(booksQuery(getDepartmentStock, { query }), Boolean(start && end));

  const rows = answer?.data.rows ?? NO_ROWS;
  // The table is an input of the view below. Without this memo it would be a new object in each
  // render and the view would be built each time.
  const table = useMemo(() => departmentStockColumns(summary), [summary]);
  const view = useMemo(
    () => buildDepartmentStock(rows, info, { category, summary, zero, q, sort }, table),
    [rows, info, category, summary, zero, q, sort, table],
  );

  // Choosing another category clears the marks, because marked items may not be in the new list;
  // the two checkboxes leave them alone. hasRows looks at the answer and not at the view, so a
  // list emptied by the choices can be told from an answer without rows. On paper the choices that
  // are off are passed as empty texts.
  return (
    <ItemStockScreen
      title="Department Stock Statement"
      help={HELP}
      prefix="department"
      search={search}
      patch={patch}
      fields={
        <>
          <CategoryPeriodFields
            prefix="department"
            {...{ search, patch, period, categories }}
            all
            onCategory={value => void patch({ category: value, sel: [] })}
          />
          <Checkbox
            label="Summary"
            checked={summary}
            onCheckedChange={checked => void patch({ summary: checked })}
          />
          <Checkbox
            label="Zero balances"
            checked={zero}
            onCheckedChange={checked => void patch({ zero: checked })}
          />
        </>
      }
      table={table}
      view={view}
      sortKeys={departmentStockSortKeys}
      hideable={departmentStockHideable}
      {...stateWithItems(state, items, view)}
      period={period}
      hasRows={rows.length > 0}
      prints={({ marked, find }) => [
        {
          title: 'STOCK REPORT',
          lines: [
            {
              label: boldEnding('Category : ', nameOf(category)),
            },
            { label: dateRangeLine(start, end), value: marked },
          ],
          choices: [summary ? 'Summary' : '', zero ? 'Items with zero balances included' : '', find],
        },
      ]}
    />
  );
}

const HELP = (
  <p>
    Every item's technical name, trade name, manufacturer and packing with its opening, inward, outward and
    closing stock. Summary shows the closing stock only and leaves out items without stock. A click on a
    column's title orders by it, with Shift after the others. F2 marks items, and F10 then prints only those.
  </p>
);
