/*
 * Checks that the stock figures of one set of books agree, whichever function works them out.
 * Purchase costs in stock moves are held against purchase receipts, then the layers of each item
 * against stock periods and documents, and last the value reports of two periods against each
 * other and against the whole year. Everything is read from the same database, and the first
 * disagreement ends the check. The two periods have to adjoin, since their sums are compared with
 * the span from the start of the first to the end of the second.
 */
import { type BooksDatabase, tuples, values } from '@zarvo/service/database';
import { expect } from 'vitest';
import type { TaxMode } from '../src/figures/line-cost';
import { purchaseReceipts } from '../src/figures/purchase-receipts';
import { stockPeriod } from '../src/figures/stock-period';
import { type StockLayer, valueStock } from '../src/figures/value-stock';
import { type Period, yearBounds } from '../src/figures/year-bounds';
import { closingStockValuation } from '../src/reports/stock/closing-stock-valuation';
import { stockValues } from '../src/reports/stock/stock-values';

/** Stock has one value, whoever tells it, and months add up to their year. */
export function expectValuesToAgree(
  database: BooksDatabase,
  [before, after]: readonly [Period, Period],
): void {
  expectCostsToAgree(database);
  // Both tax modes are checked, since the layers are valued separately for each.
  expectLayersToAgree(database, before, 'exclusive');
  expectLayersToAgree(database, before, 'inclusive');

  const year = { start: before.start, end: after.end };
  // The three lists are matched by place further down, so each needs the same items in the same
  // order; include_zero keeps items that had nothing in one of the periods.
  const [early = [], late = [], whole = []] = [before, after, year].map(period =>
    stockValues(database, period, { include_zero: true, group_by: 'product' }),
  );
  // Whole paise add up exactly where rupees as floats don't: 0.1 + 0.2 isn't 0.3, but 10 + 20 is
  // 30.
  const paise = (rupees: number) => Math.round(rupees * 100);
  const valuation = closingStockValuation(database, {
    ...{ as_on_date: before.end, method: 'purchase_layers', tax_mode: 'inclusive' },
  });
  const valued = new Map(valuation.map(row => [row.item_id, row.valuation]));
  for (const [place, row] of whole.entries()) {
    const [first, second] = [early[place], late[place]];
    if (!first || !second) throw new Error('A part of the year has fewer items.');
    // An item that the valuation leaves out has to be worth 0 in the report.
    expect(first.closing_value).toBe(valued.get(row.item_id) ?? 0);
    expect(second.opening_value).toBe(first.closing_value);
    for (const figure of ['purchase_value', 'sale_value', 'gross_profit'] as const) {
      expect(paise(first[figure]) + paise(second[figure])).toBe(paise(row[figure]));
    }
  }
}

/** The journal of goods shares a bill's costs over its batches, and over goods that came before it. */
function expectCostsToAgree(database: BooksDatabase): void {
  const moved = tuples<[item: string, exclusive: number, inclusive: number]>(
    database,
    `SELECT item, sum(cost_exclusive), sum(cost_inclusive) FROM stock_moves
     WHERE kind = 'purchases' AND invoice IS NOT NULL GROUP BY item`,
  );
  const carried = carriedItems(database);
  const bought = purchaseReceipts(database);
  // Items with movements from before the year are left out.
  for (const [item, exclusive, inclusive] of moved.filter(([item]) => !carried.has(item))) {
    const sum = (taxMode: TaxMode) =>
      (bought.get(item) ?? []).reduce((total, { cost }) => total + cost[taxMode], 0);
    // One comparison for both costs, so that a failure shows the two together.
    expect([sum('exclusive'), sum('inclusive')]).toEqual([exclusive, inclusive]);
  }
}

/** Last year's goods that waited for their bill. */
function carriedItems(database: BooksDatabase): Set<string> {
  const { start } = yearBounds(database);
  return new Set(
    values<string>(database, 'SELECT product FROM inventory_movements WHERE movement_date < ?', start),
  );
}

/** Valued are the units that documents of the day know of; what else lies there waits for its bill. */
function expectLayersToAgree(database: BooksDatabase, { start, end }: Period, taxMode: TaxMode): void {
  // An item without a row here counts as 0 in stock.
  const closing = new Map(stockPeriod(database, { start, end }).map(row => [row.item, row.closing]));
  const documented = documentedUnits(database, end);
  for (const { item, quantity, layers, value, soldUnbilled } of valueStock(database, end, taxMode)) {
    expect(quantity).toBe(closing.get(item) ?? 0);
    expect(value).toBeGreaterThanOrEqual(0);
    const units = (isCounted: (layer: StockLayer) => boolean) =>
      layers.filter(isCounted).reduce((sum, layer) => sum + layer.quantity, 0);
    const unbilled = units(({ kind }) => kind === 'unbilled');
    const known = documented.get(item);
    // Items of last year's goods aren't in the map; for them only the quantity and the sign of the
    // value are checked.
    if (known === undefined) continue;
    expect(units(({ kind }) => kind !== 'unbilled')).toBe(Math.max(known, 0));
    // With 10 in stock and 7 documented, 7 units lie in other layers and 3 are unbilled. With 4 in
    // stock and -2 documented, all 4 are unbilled and 2 count as sold before their bill.
    expect(unbilled).toBe(Math.max(0, quantity - Math.max(known, 0)));
    expect(soldUnbilled).toBe(Math.max(0, -known));
  }
}

/** By item, but for those with goods of last year that wait for their bill, or did. */
function documentedUnits(database: BooksDatabase, day: string): ReadonlyMap<string, number> {
  // Opening lots, adjustments, purchases and sales returns add units; sales and purchase returns
  // take them off: 5 opening, 10 bought and 4 sold make 11. The rows of 0 from stock give an item
  // without documents a sum of 0, where a missing one would be skipped by the caller.
  const found = tuples<[item: string, units: number]>(
    database,
    `SELECT item, sum(units) FROM (
       SELECT id AS item, 0 AS units FROM stock
       UNION ALL SELECT item, quantity FROM inventory_opening_lots
       UNION ALL SELECT product, quantity_change FROM stock_adjustments WHERE adjustment_date <= @day
       UNION ALL SELECT product_id, iif(invoice_type IN ('PIN', 'SR'), quantity, -quantity)
         FROM invoice_items line JOIN invoice_master bill ON bill.id = invoice
         WHERE invoice_type IN ('PIN', 'SR', 'SIN', 'PR') AND date <= @day
           AND line_type = 'ITEM' AND calculation_mode <> 'amount' AND product_id IS NOT NULL)
     GROUP BY item`,
    { day },
  );
  const carried = carriedItems(database);
  return new Map(found.filter(([item]) => !carried.has(item)));
}
