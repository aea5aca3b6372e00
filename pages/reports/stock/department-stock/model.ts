/*
 * Picks the stock rows to be listed and hands them to buildItemStock with this report's way of
 * making, sorting and comparing lines. Rows are filtered for stock here, before they become lines;
 * the category, the find text and the sort are passed on together with the map that tells each
 * item's category.
 */
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { compareText } from '@zarvo/values/text-order';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import { buildItemStock } from '../item-stock-view';
import { hasStock } from '../stock-statement-view';
import { type DepartmentStockSearch, departmentStockSortKeys } from './route';

type DepartmentChoices = Pick<DepartmentStockSearch, 'category' | 'summary' | 'zero' | 'q' | 'sort'>;

export function buildDepartmentStock(
  rows: readonly StockRow[],
  items: ReadonlyMap<string, { category: string }>,
  { category, summary, zero, q, sort }: DepartmentChoices,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  // With zero on, each row passes. An item with 10 in, 10 out and a closing of 0 is left out of
  // the summary, while a closing of -2 is kept. Outside the summary hasStock decides.
  const isListed = (row: StockRow) => zero || (summary ? row.closing_stock !== 0 : hasStock(row));
  return buildItemStock(
    rows.filter(isListed),
    items,
    { category, sort, q },
    {
      lineOf: departmentLine,
      sortKeys: departmentStockSortKeys,
      table,
      // Several items can share a trade name, so the item's name and then its id settle their
      // order.
      fallback: (a, b) =>
        compareText(a.name, b.name) ||
        compareText(a.text.itemName ?? '', b.text.itemName ?? '') ||
        compareText(a.id, b.id),
    },
  );
}

function departmentLine(row: StockRow): ReportLine {
  return {
    kind: 'line',
    id: row.item_id,
    item: row.item_id,
    name: row.product_name.trim() || row.item_name,
    text: {
      technical: row.technical_name.trim(),
      manufacturer: row.company_name.trim(),
      packing: row.packing_label.trim(),
      itemName: row.item_name,
    },
    figures: {
      opening: row.opening_stock,
      inward: row.inward,
      total: row.total,
      outward: row.outward,
      closing: row.closing_stock,
    },
  };
}
