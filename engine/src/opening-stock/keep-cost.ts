import { type BooksDatabase, row, rows, value, values } from '@zarvo/service/database';
import { rupees, unitPrice } from '../figures/amounts';
import { costPart, type TaxMode } from '../figures/line-cost';
import { purchaseReceipts, worthAt } from '../figures/purchase-receipts';
import { moveStock } from '../journals/move-stock';
import { followsAnotherYear, hasOpeningStock } from '../stock-basis';
import type { Change } from '../writing/change';

/** In rupees, before GST. */
interface OpeningPrices {
  price: number;
  purchase_price: number;
}

/** Before another rate of GST is saved for these items: what counts at their prices was bought at the old one. */
export function keepCostOfRate(change: Change, items: readonly string[]): void {
  const { database } = change;
  if (!hasOpeningStock(database)) return;
  for (const item of items) {
    if (!countsAtPrices(database, item)) continue;
    keepOpeningCost(change, item);
    showOpeningPrice(change, item);
    change.update('stock', item, { opening_gst_rate: openingPrice(database, item).gst_rate });
  }
}

/**
 * Before other prices are saved for an item. Answers the opening price to save with them: what the account "Opening
 * Stock" has is what the goods cost, and only another opening price changes that.
 */
export function keepCostOfPrices(
  change: Change,
  item: string,
  before: OpeningPrices,
  typed: OpeningPrices,
): number {
  if (typed.price) {
    if (typed.price !== before.price) {
      forgetKeptCost(change, item);
      change.update('stock', item, { opening_gst_rate: null });
    }
    return typed.price;
  }
  const { database } = change;
  if (!hasOpeningStock(database) || !countsAtPrices(database, item)) return 0;
  if (before.price) return before.price;
  if (typed.purchase_price === before.purchase_price) return 0;
  keepOpeningCost(change, item);
  const price = keptPrice(database, item) || before.purchase_price || firstUnitCost(database, item);
  change.updateWhere('stock', { id: item }, { price });
  return price;
}

/**
 * Gives the lots without a cost of their own the one that they have by the item's prices or first purchase. What is kept
 * changes no figure of the year, and so needs no admin PIN.
 */
export function keepOpeningCost(change: Change, item: string): void {
  const { database } = change;
  const lots = rows<{ id: string; quantity: number }>(
    database,
    `SELECT id, quantity FROM inventory_opening_lots
     WHERE item = ? AND cost_exclusive IS NULL AND quantity <> 0 ORDER BY id`,
    item,
  );
  const quantity = lots.reduce((sum, lot) => sum + lot.quantity, 0);
  if (quantity <= 0) return;
  const prices = openingPrice(database, item);
  const receipts = prices.price ? [] : (purchaseReceipts(database).get(item) ?? []);
  const costIn = (taxMode: TaxMode) => worthAt(prices, receipts, taxMode, quantity);
  const [cost_exclusive, cost_inclusive] = [costIn('exclusive'), costIn('inclusive')];
  if (!cost_exclusive || !cost_inclusive) return;
  let before = 0;
  for (const lot of lots) {
    const upTo = before + lot.quantity;
    const cost = costPart({ cost_exclusive, cost_inclusive }, before, upTo, quantity);
    change.updateWhere('inventory_opening_lots', { id: lot.id }, { ...cost });
    before = upTo;
  }
  moveStock(change, { kind: 'opening_balance', id: item });
}

/** An item without an opening price shows from now on what a unit was kept at: there it is seen and corrected. */
export function showOpeningPrice(change: Change, item: string): void {
  const typed = value<number>(change.database, 'SELECT price FROM stock WHERE id = ?', item);
  const price = typed || keptPrice(change.database, item);
  if (price !== typed) change.updateWhere('stock', { id: item }, { price });
}

/** The average where lots differ; 0 where none has a cost. */
function keptPrice(database: BooksDatabase, item: string): number {
  const kept = row<{ cost: number; quantity: number }>(
    database,
    `SELECT total(cost_exclusive) AS cost, total(quantity) AS quantity FROM inventory_opening_lots
     WHERE item = ? AND cost_exclusive <> 0`,
    item,
  );
  return kept ? unitPrice(kept.cost, kept.quantity, 2) : 0;
}

/** What a unit that no purchase of the year brought counts at, before GST and with which rate. */
function openingPrice(database: BooksDatabase, item: string): { price: number; gst_rate: number } {
  const found = row<{ price: number; gst_rate: number }>(
    database,
    `SELECT coalesce(nullif(price, 0), purchase_price) AS price,
       coalesce(item.opening_gst_rate, product.gst_rate) AS gst_rate
     FROM stock item JOIN stock_groups product ON product.id = "group" WHERE item.id = ?`,
    item,
  );
  return found ?? { price: 0, gst_rate: 0 };
}

function firstUnitCost(database: BooksDatabase, item: string): number {
  const receipts = purchaseReceipts(database).get(item) ?? [];
  return rupees(worthAt({ price: 0, gst_rate: 0 }, receipts, 'exclusive', 1000) ?? 0);
}

/** Whether the item had goods that no purchase of the year brought: it opened with them, or they came back or were found. */
function countsAtPrices(database: BooksDatabase, item: string): boolean {
  const found = `SELECT 1 FROM stock_moves
    WHERE item = ? AND (kind = 'opening' OR (kind IN ('sales_returns', 'leakage') AND quantity > 0))`;
  return row(database, found, item) !== undefined;
}

const CAME_OVER = `
  SELECT batch FROM carried_records
  WHERE kind = 'stock' AND batch IS NOT NULL AND json_extract(closed, '$.cost_exclusive') <> 0`;

/** What came over from last year cost what it says there. */
function forgetKeptCost(change: Change, item: string): void {
  const { database } = change;
  // A year that an earlier version made doesn't know which of its lots these are.
  if (followsAnotherYear(database) && !row(database, 'SELECT 1 FROM carried_records')) return;
  const kept = values<string>(
    database,
    `SELECT id FROM inventory_opening_lots
     WHERE item = ? AND cost_exclusive <> 0 AND batch NOT IN (${CAME_OVER})`,
    item,
  );
  if (!kept.length) return;
  for (const id of kept) {
    change.update('inventory_opening_lots', id, { cost_exclusive: null, cost_inclusive: null });
  }
  moveStock(change, { kind: 'opening_balance', id: item });
}
