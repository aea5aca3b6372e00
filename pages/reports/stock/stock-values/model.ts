/*
 * Turns the rows of the stock values answer into the view that the screen lists and prints. Rows
 * without stock are dropped first if they aren't wanted; buildItemStock then gets the rest with
 * the choices, the sort keys and valueLine, which makes a line of a row.
 */
import type { StockValueRow } from '@zarvo/native-contract/books/reports/stock/stock-values';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import { buildItemStock } from '../item-stock-view';
import { hasStock, type StockItemInfo } from '../stock-statement-view';
import { type StockValuesSearch, stockValuesSortKeys } from './route';

export function buildStockValues(
  rows: readonly StockValueRow[],
  items: ReadonlyMap<string, Pick<StockItemInfo, 'category'>>,
  { category, zero, sort, q }: Pick<StockValuesSearch, 'category' | 'zero' | 'sort' | 'q'>,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  // The screen asks for zero rows every time, so this is where they are left out.
  const listed = zero ? rows : rows.filter(hasStock);
  return buildItemStock(
    listed,
    items,
    { category, sort, q },
    { lineOf: valueLine, sortKeys: stockValuesSortKeys, table },
  );
}

/**
 * The figure names have to match the key lists in route.ts, because the columns look figures up by
 * those names. soldUnbilled has no column and serves the note on profit. belowZero is 1 or 0, so
 * that adding it up counts items: a closing stock of -3 gives 1, and 0 gives 0.
 */
function valueLine(row: StockValueRow): ReportLine {
  return {
    kind: 'line',
    id: row.item_id,
    item: row.item_id,
    name: row.item_name,
    text: { manufacturer: row.company_name.trim() },
    figures: {
      opening: row.opening_stock,
      purchases: row.purchases,
      salesReturns: row.sales_returns,
      inward: row.inward,
      total: row.total,
      sales: row.sales,
      purchaseReturns: row.purchase_returns,
      outward: row.outward,
      closing: row.closing_stock,
      damage: row.leakage,
      openingValue: row.opening_value,
      purchaseValue: row.purchase_value,
      salesReturnValue: row.sale_return_value,
      inwardValue: row.inward_value,
      totalValue: row.total_value,
      salesValue: row.sale_value,
      purchaseReturnValue: row.purchase_return_value,
      outwardValue: row.outward_value,
      closingValue: row.closing_value,
      gp: row.gross_profit,
      soldUnbilled: row.sold_unbilled,
      belowZero: Number(row.closing_stock < 0),
    },
  };
}
