import { type BooksDatabase, row, rows } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import type { Change } from '../change';
import { removeUnusedBatches } from '../documents/item-batch';
import { rupees, units } from '../figures/amounts';
import { itemsByName } from '../figures/items-by-name';
import { type TaxMode, valueStock } from '../figures/value-stock';
import { yearBounds } from '../figures/year-bounds';
import { moveStock } from '../journals/move-stock';
import { carryBatch, carryRecord, deletedRecords, goneNotice } from './carry-records';
import { placeOpeningStock } from './place-stock';

interface ClosedBatch {
  item: string;
  batch: string;
  number: string;
  /** In thousandths. */
  quantity: number;
}

const CLOSED_BATCHES = `
  SELECT move.item, move.batch, batch.number, sum(move.quantity) AS quantity
  FROM stock_moves move JOIN stock_batches batch ON batch.id = move.batch
  GROUP BY move.item, move.batch HAVING sum(move.quantity) <> 0
  ORDER BY move.item, move.batch`;

/**
 * Every batch opens with the units that it closed with, at the value that the old year gives to them. Answers how many
 * items have stock, and names the batches below zero.
 */
export function openStock(change: Change, old: BooksDatabase): { items: number; notices: string[] } {
  const day = yearBounds(old).end;
  const valuesIn = (taxMode: TaxMode) =>
    new Map(valueStock(old, day, taxMode).map(({ item, value }) => [item, value]));
  const values = { exclusive: valuesIn('exclusive'), inclusive: valuesIn('inclusive') };
  const names = new Map(itemsByName(old).map(({ id, name }) => [id, name]));
  const notices: string[] = [];

  const closed = groupBy(rows<ClosedBatch>(old, CLOSED_BATCHES), batch => batch.item);
  const opened = new Map([...closed.keys()].map(id => [id, itemOfNewYear(change, old, id, notices)]));
  const gone = deletedRecords(old, 'stock');
  notices.push(
    ...itemsByName(change.database).flatMap(({ id, name }) => (gone.has(id) ? goneNotice(name) : [])),
  );
  const emptied = clearLots(change, old, new Set([...opened.values(), ...gone]));
  for (const [item, batches] of closed) {
    const exclusive = values.exclusive.get(item) ?? 0;
    const inclusive = values.inclusive.get(item) ?? 0;
    openItem(change, old, opened.get(item) ?? item, batches, { exclusive, inclusive });
    for (const { number, quantity } of batches.filter(batch => batch.quantity < 0)) {
      const batch = number ? `batch ${number}` : 'the stock without a batch';
      notices.push(`${names.get(item)}: ${batch} opens below zero, with ${units(quantity)}.`);
    }
  }
  const items = new Set([...emptied.items, ...opened.values()]);
  for (const item of items) moveStock(change, { kind: 'opening_balance', id: item });
  placeOpeningStock(change, old, items);
  removeUnusedBatches(change, emptied.batches);
  return { items: closed.size, notices };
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

/** An item's value, in paise, is shared by units; one without a value keeps none, and its opening price. */
function openItem(
  change: Change,
  old: BooksDatabase,
  item: string,
  batches: readonly ClosedBatch[],
  value: { exclusive: number; inclusive: number },
): void {
  const total = batches.reduce((sum, batch) => sum + batch.quantity, 0);
  const isValued = total > 0 && value.exclusive > 0;
  let before = 0;
  for (const { quantity, ...batch } of batches) {
    const share = (whole: number) =>
      isValued
        ? Math.round((whole * (before + quantity)) / total) - Math.round((whole * before) / total)
        : null;
    change.insert('inventory_opening_lots', {
      item,
      batch: carryBatch(change, old, batch.batch, item),
      quantity,
      cost_exclusive: share(value.exclusive),
      cost_inclusive: share(value.inclusive),
    });
    before += quantity;
  }
  if (!isValued) return;
  const price = rupees(value.exclusive) / units(total);
  change.update('stock', item, { price: Number(price.toFixed(6)) });
}
