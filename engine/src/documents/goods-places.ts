/*
 * Splits and moves the stock allocations of an inventory movement. Both exported functions read
 * its rows in insertion order, draw units from them one after another, shrinking or deleting each
 * row drawn on, and insert rows for the units at their new place. Everything is written through
 * the caller's Change. Units that no row covers count as lying nowhere.
 */
import { rows, value } from '@zarvo/service/database';
import type { Change, Row } from '../writing/change';

// The godowns and pools where the goods of a delivery note lie.

interface Place extends Row {
  id: string;
  location: string | null;
  trade_channel: string;
  quantity: number;
}

function placesOf(change: Change, movement: string): Place[] {
  return rows<Place>(
    change.database,
    `SELECT id, source_type, location, trade_channel, quantity FROM inventory_stock_allocations
     WHERE source_id = ? AND source_type = 'inventory_movement' ORDER BY rowid`,
    movement,
  );
}

/** A part of an entry has become one of its own: its goods lie where they lay. */
export function dividePlaces(change: Change, movement: string, part: string, units: number): void {
  // With rows of 5 and 3 and 6 units to divide, the first row is deleted, the second keeps 2, and
  // the part gets rows of 5 and 1. Units beyond all rows get none, so they stay unplaced on the
  // part too.
  let left = units;
  for (const { id, ...place } of placesOf(change, movement)) {
    const quantity = Math.min(place.quantity, left);
    if (!quantity) break;
    left -= quantity;
    takeFromPlace(change, { id, ...place }, quantity);
    // The spread also carries the source_type that the query selected; only the source changes.
    change.insert('inventory_stock_allocations', { ...place, source_id: part, quantity });
  }
}

/** Puts so many units of an entry into a godown, or into none; those that lay nowhere go first. */
export function placeUnits(change: Change, movement: string, units: number, location: string): void {
  const places = placesOf(change, movement);
  const isThere = (place: Place) => (place.location ?? '') === location;
  const whole = value(
    change.database,
    'SELECT abs(quantity_change) FROM inventory_movements WHERE id = ?',
    movement,
  );
  const unplaced = Number(whole) - sumOf(places);
  // The units asked for are a total, not an addition: those already there count. Of 10 units with
  // 4 in A and 3 in B, 3 are unplaced; asking for 8 in A leaves 4 to find, 3 from the unplaced and
  // 1 from B.
  let left = units - sumOf(places.filter(isThere)) - (location ? 0 : unplaced);
  if (left <= 0) return;
  const source = { source_type: 'inventory_movement', source_id: movement };
  const added = location ? Math.min(unplaced, left) : 0;
  if (added) change.insert('inventory_stock_allocations', { ...source, location, quantity: added });
  left -= added;
  for (const { id, ...place } of places.filter(place => !isThere(place))) {
    const quantity = Math.min(place.quantity, left);
    if (!quantity) break;
    left -= quantity;
    takeFromPlace(change, { id, ...place }, quantity);
    // Without a godown or trade channel no row is needed, as units without a row lie nowhere
    // already. A row with a channel is written again, with a null location, so that the channel is
    // kept.
    if (!location && !place.trade_channel) continue;
    const row = { ...place, ...source, location: location || null, quantity };
    change.insert('inventory_stock_allocations', row);
  }
}

function takeFromPlace(change: Change, { id, quantity }: Place, units: number): void {
  // A row emptied to the last unit goes, so none is left with a quantity of zero.
  if (quantity === units) change.delete('inventory_stock_allocations', id);
  else change.update('inventory_stock_allocations', id, { quantity: quantity - units });
}

function sumOf(places: readonly Place[]): number {
  return places.reduce((sum, { quantity }) => sum + quantity, 0);
}
