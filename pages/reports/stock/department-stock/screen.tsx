import { useNavigate } from '@tanstack/react-router';
import { getDepartmentStock } from '@zarvo/native-contract/books/reports/stock/inspected-stock';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { useMemo } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { formatCount } from '~/kit/figures/formats';
import { CategorySelect } from '~/kit/report/category-choice';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { useCategories, useStockItems } from '../stock-items';
import { stockLedgerSearch } from '../stock-ledger-search';
import { departmentStockColumns } from './columns';
import { buildDepartmentStock } from './model';
import {
  departmentStockHideable,
  departmentStockSortKeys,
  parseDepartmentStockSearch,
  AppReportsStockReportsDepartmentStockRoute as Route,
} from './route';

const NO_ROWS: StockRow[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { category, summary, zero, q, sort, at } = search;
  const patch = useSearchPatch(parseDepartmentStockSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const { info, loading } = useStockItems();
  const { categories, nameOf } = useCategories();
  const query = { start_date: start, end_date: end, include_zero: true, group_by: 'product' } as const;
  const { answer, state } = useReportAnswer(booksQuery(getDepartmentStock, { query }), Boolean(start && end));

  const rows = answer?.data.rows ?? NO_ROWS;
  const view = useMemo(
    () => buildDepartmentStock(rows, info, { category, summary, zero, q, sort }),
    [rows, info, category, summary, zero, q, sort],
  );
  const table = useMemo(() => departmentStockColumns(summary), [summary]);
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    void navigate({ to: '/reports/stock-reports/ledger', search: stockLedgerSearch(row, start, end) });
  };

  return (
    <StockVariantScreen
      title="Department Stock Statement"
      help={HELP}
      prefix="department"
      search={search}
      patch={patch}
      fields={
        <>
          <CategorySelect
            id="department-category"
            value={category}
            categories={categories}
            all
            autoFocus={!at}
            onChange={value => void patch({ category: value, sel: [] })}
          />
          <PeriodFields prefix="department" period={period} patch={patch} />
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
      things="items"
      table={table}
      view={view}
      sortKeys={departmentStockSortKeys}
      hideable={departmentStockHideable}
      {...state}
      loading={state.loading || loading}
      emptyText={rows.length ? 'No items match these choices.' : 'No stock recorded for this period.'}
      status={
        <>
          <span>{formatCount(view.lines.length)} items</span>
          <span>Quantities in units</span>
        </>
      }
      onOpen={open}
      prints={({ marked, find }) => [
        {
          title: 'STOCK REPORT',
          lines: [
            {
              label: (
                <>
                  Category : <b>{nameOf(category)}</b>
                </>
              ),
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
    Every item’s technical name, trade name, manufacturer and packing with its opening, inward, outward and
    closing stock. Summary shows the closing stock only and leaves out items without stock. A click on a
    column’s title orders by it, with Shift after the others. F2 marks items, and F10 then prints only those.
  </p>
);
