import type { ItemMerge } from '@zarvo/native-contract/books/items/item-merge';
import { type BooksDatabase, rows, value } from '@zarvo/service/database';
import { findBatch, type ItemBatch } from '../documents/item-batch';
import { units } from '../figures/amounts';
import { moveStock, unmoveStock } from '../journals/move-stock';
import { keepOpeningCost, showOpeningPrice } from '../opening-stock/keep-cost';
import type { Change } from '../writing/change';
import { moveReferences } from '../writing/references';
import { type ItemPair, mergeableItems } from './mergeable-items';
import { takeMergedItem } from './merged-drafts';

/**
 * Moves all that is recorded of one item to another, and deletes it. No total of goods or accounts changes; what is left
 * of both is valued as one item from then on, of which the oldest goods go first.
 */
export function mergeItems(change: Change, pair: ItemPair): ItemMerge {
  const { database } = change;
  const told = previewMerge(database, pair);
  const { from, into } = mergeableItems(database, pair);
  const isAlike = from.price === into.price && from.gst_rate === into.gst_rate;
  // Without a price they count at their first purchases, which differ, too.
  const isKept = !isAlike || !from.price;
  if (isKept) {
    keepOpeningCost(change, from.id);
    if (!into.opening_price) keepOpeningCost(change, into.id);
  }
  takeMergedItem(change, pair);
  unmoveStock(change, { kind: 'opening_balance', id: from.id });
  for (const [batch, same] of sameBatches(database, pair)) {
    if (!same) continue;
    moveReferences(change, 'stock_batches', batch, same);
    change.delete('stock_batches', batch);
  }
  moveReferences(change, 'stock', from.id, into.id);
  const opening = { source_type: 'opening_balance', source_id: from.id };
  change.updateWhere('inventory_stock_allocations', opening, { source_id: into.id });
  change.delete('stock', from.id);
  moveStock(change, { kind: 'opening_balance', id: into.id });
  if (isKept) showOpeningPrice(change, into.id);
  return told;
}

/** For each batch of the item that goes the one of the kept item that it joins, or null. */
function sameBatches(database: BooksDatabase, { from, into }: ItemPair): Map<string, string | null> {
  const batches = rows<ItemBatch>(
    database,
    `SELECT id, number, manufacturing_date AS manufactured, expiry_date AS expiry FROM stock_batches
     WHERE item = ?`,
    from,
  );
  return new Map(batches.map(batch => [batch.id, findBatch(database, into, batch)?.id ?? null]));
}

/** How many records name the item that goes. */
const COUNTS = {
  invoice_lines: 'SELECT count(*) FROM invoice_items WHERE product_id = @from',
  opening_lots: 'SELECT count(*) FROM inventory_opening_lots WHERE item = @from',
  goods_movements: 'SELECT count(*) FROM inventory_movements WHERE product = @from',
  adjustments: 'SELECT count(*) FROM stock_adjustments WHERE product = @from',
  godown_entries: `
    SELECT count(*) FROM inventory_stock_allocations WHERE source_id IN (
      SELECT @from UNION ALL SELECT id FROM invoice_items WHERE product_id = @from
      UNION ALL SELECT id FROM inventory_movements WHERE product = @from
      UNION ALL SELECT id FROM stock_adjustments WHERE product = @from)`,
  transfers: 'SELECT count(*) FROM inventory_stock_transfers WHERE product = @from',
  drafts: 'SELECT count(*) FROM entry_drafts WHERE instr(value, @from) > 0',
} as const;

export function previewMerge(database: BooksDatabase, pair: ItemPair): ItemMerge {
  const { from, into } = mergeableItems(database, pair);
  const batches = [...sameBatches(database, pair).values()];
  const stock = 'SELECT total(quantity) FROM stock_moves WHERE item IN (@from, @into)';
  const count = (name: keyof typeof COUNTS) => Number(value(database, COUNTS[name], { from: from.id }));
  return {
    from_name: from.name,
    into_name: into.name,
    into: into.id,
    stock_on_hand: units(Number(value(database, stock, pair))),
    invoice_lines: count('invoice_lines'),
    batches_moved: batches.filter(same => !same).length,
    batches_joined: batches.filter(Boolean).length,
    opening_lots: count('opening_lots'),
    goods_movements: count('goods_movements'),
    adjustments: count('adjustments'),
    godown_entries: count('godown_entries'),
    transfers: count('transfers'),
    drafts: count('drafts'),
  };
}
