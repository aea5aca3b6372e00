/*
 * Assigns parts of a stock entry to godowns or trade pools and keeps their sum within what the
 * entry moved. The journal in `stock_moves` says how much that is, and quantities are compared in
 * thousandths without a sign. A typed quantity that goes beyond is refused by `saveAllocation`,
 * while `fitAllocations` cuts down saved ones after the entry itself has shrunk.
 */
import type {
  StockAllocation,
  StockAllocationFields,
  StockSourceType,
} from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { type BooksDatabase, rows, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { isTooLarge, thousandths, units } from '../figures/amounts';
import type { Change } from '../writing/change';

/** Says where a part of a stock entry lies, or changes what was said with the id. */
export function saveAllocation(change: Change, typed: StockAllocationFields, id?: string): StockAllocation {
  const { source_type, source_id, location, trade_channel } = typed;
  if (!location && !trade_channel) {
    throw new Refusal(400, 'Choose a godown or a wholesale / retail pool.');
  }
  // A quantity that is too large becomes infinite, so it passes the check for zero and is then
  // refused with the number of units left.
  const quantity = isTooLarge(typed.quantity) ? Number.POSITIVE_INFINITY : thousandths(typed.quantity);
  if (!quantity) throw new Refusal(400, 'Enter a quantity more than zero.');
  // A changed allocation doesn't count against itself. With 12 moved and 5 and 7 placed, the one
  // of 5 may be anything up to 12 - 7 = 5.
  const left =
    movedUnits(change.database, source_type, source_id) - placedElsewhere(change.database, typed, id);
  if (quantity > left) {
    throw new Refusal(400, `Only ${units(Math.max(0, left))} of this stock entry are left to assign.`);
  }
  const row = { source_type, source_id, location: location || null, trade_channel, quantity };
  if (id) change.update('inventory_stock_allocations', id, row);
  return { ...typed, id: id ?? change.insert('inventory_stock_allocations', row), quantity: units(quantity) };
}

/**
 * After an entry was changed: goods that it doesn't move any more lie in no godown. What was placed last goes first.
 */
export function fitAllocations(
  change: Change,
  source_type: StockSourceType,
  source_id: string,
  moved = movedUnits(change.database, source_type, source_id),
): void {
  const placed = rows<{ id: string; quantity: number }>(
    change.database,
    `SELECT id, quantity FROM inventory_stock_allocations WHERE source_id = ? AND source_type = ? ORDER BY rowid`,
    source_id,
    source_type,
  );
  if (!placed.length) return;
  let left = moved;
  // Oldest first: if 5 and 7 were placed and the entry now moves 6, the first keeps 5 and the
  // second is cut to 1. With nothing moved, both are deleted.
  for (const { id, quantity } of placed) {
    const kept = Math.min(quantity, left);
    left -= kept;
    if (!kept) change.delete('inventory_stock_allocations', id);
    else if (kept < quantity) change.update('inventory_stock_allocations', id, { quantity: kept });
  }
}

/** In thousandths, whichever way they went. */
function movedUnits(database: BooksDatabase, type: StockSourceType, id: string): number {
  // `total` gives 0 where `sum` would give null, so an entry without moves has nothing to assign.
  // An entry of -12 has 12.
  const sql = 'SELECT abs(total(quantity)) FROM stock_moves WHERE source_id = ? AND source_type = ?';
  return Number(value(database, sql, id, type));
}

function placedElsewhere(database: BooksDatabase, entry: StockAllocationFields, id = ''): number {
  const sql = `SELECT total(quantity) FROM inventory_stock_allocations
    WHERE source_id = ? AND source_type = ? AND id <> ?`;
  return Number(value(database, sql, entry.source_id, entry.source_type, id));
}
