import { type BooksDatabase, row, rows } from '@zarvo/service/database';
import type { Change } from '../change';
import { removeUnusedBatches } from '../documents/item-batch';
import { units } from '../figures/amounts';
import { itemsByName } from '../figures/items-by-name';
import { moveStock } from '../journals/move-stock';
import { carryBatch, carryRecord, deletedRecords, goneNotice } from './carry-records';
import { closedStock } from './closed-stock';
import { placeOpeningStock } from './place-stock';

/**
 * Every batch opens with the units that it closed with, at the value that the old year gives to them. Answers how many
 * items have stock, and names the batches below zero.
 */
export function openStock(change: Change, old: BooksDatabase): { items: number; notices: string[] } {
  const names = new Map(itemsByName(old).map(({ id, name }) => [id, name]));
  const notices: string[] = [];

  const closed = closedStock(old);
  const opened = new Map(closed.map(({ item }) => [item, itemOfNewYear(change, old, item, notices)]));
  const gone = deletedRecords(old, 'stock');
  notices.push(
    ...itemsByName(change.database).flatMap(({ id, name }) => (gone.has(id) ? goneNotice(name) : [])),
  );
  const emptied = clearLots(change, old, new Set([...opened.values(), ...gone]));
  for (const { item, batches, lots, price } of closed) {
    const own = opened.get(item) ?? item;
    for (const lot of lots) {
      const batch = carryBatch(change, old, lot.batch, own);
      change.insert('inventory_opening_lots', { ...lot, item: own, batch });
    }
    if (price !== null) change.update('stock', own, { price });
    for (const { number, quantity } of batches.filter(batch => batch.quantity < 0)) {
      const batch = number ? `batch ${number}` : 'the stock without a batch';
      notices.push(`${names.get(item)}: ${batch} opens below zero, with ${units(quantity)}.`);
    }
  }
  const items = new Set([...emptied.items, ...opened.values()]);
  for (const item of items) moveStock(change, { kind: 'opening_balance', id: item });
  placeOpeningStock(change, old, items);
  removeUnusedBatches(change, emptied.batches);
  return { items: closed.length, notices };
}

/** An item that was entered in both years is one in the new one. */
export function itemOfNewYear(change: Change, old: BooksDatabase, id: string, notices: string[]): string {
  if (row(change.database, 'SELECT 1 FROM stock WHERE id = ?', id)) return id;
  const name = itemsByName(old).find(item => item.id === id)?.name ?? '';
  const same = itemsByName(change.database).find(item => item.name === name);
  if (same) {
    notices.push(`${name} was entered in both years: its one item in the new year has the old stock.`);
    return same.id;
  }
  carryRecord(change, old, 'stock', id);
  notices.push(`${name} was missing in the new year, and is there now with its stock.`);
  return id;
}

/** What the old year's items and these others opened with before; lots that only the new year knows stay. */
function clearLots(
  change: Change,
  old: BooksDatabase,
  others: ReadonlySet<string>,
): { items: string[]; batches: string[] } {
  const lots = rows<{ id: string; item: string; batch: string }>(
    change.database,
    'SELECT id, item, batch FROM inventory_opening_lots',
  ).filter(({ item }) => others.has(item) || row(old, 'SELECT 1 FROM stock WHERE id = ?', item));
  for (const { id } of lots) change.delete('inventory_opening_lots', id);
  return { items: lots.map(lot => lot.item), batches: [...new Set(lots.map(lot => lot.batch))] };
}
