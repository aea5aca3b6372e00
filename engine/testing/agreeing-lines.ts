import { type BillLine, billLineKinds } from '@zarvo/native-contract/books/reports/lines/bill-lines';
import type { BooksDatabase } from '@zarvo/service/database';
import { expect } from 'vitest';
import type { Period } from '../src/figures/year-bounds';
import { billLineStatement } from '../src/reports/lines/bill-lines';
import { stockRows } from '../src/reports/stock/stock-rows';

const STOCK_KEYS = {
  sales: 'sales',
  purchases: 'purchases',
  'sales-returns': 'sales_returns',
  'purchase-returns': 'purchase_returns',
} as const;

/** The lines of a year's bills tell of the goods that the stock statement has. */
export function expectLineReportsToAgree(database: BooksDatabase, year: Period): void {
  const stock = stockRows(database, year, { include_zero: true, group_by: 'product' });
  for (const kind of billLineKinds) {
    const lines = billLineStatement(database, year, { kind }).map((text): BillLine => JSON.parse(text));
    const moved = new Map<string, number>();
    for (const { item_id, qty } of lines) {
      moved.set(item_id, (moved.get(item_id) ?? 0) + Math.round(qty * 1000));
    }
    for (const row of stock) {
      expect(moved.get(row.item_id) ?? 0).toBe(Math.round(row[STOCK_KEYS[kind]] * 1000));
    }
    expect(lines.map(({ date }) => date)).toEqual(lines.map(({ date }) => date).sort());
  }
}
