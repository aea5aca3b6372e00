/*
 * Builds a small shop by hand in a new year, with one item for each way of being related, and
 * checks the order and wording of the alternatives that the route answers.
 */
import { values } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { answeringBooks } from '../../testing/answering-books';
import { openNewYear } from '../../testing/test-engine';
import { moveStock } from '../journals/move-stock';
import { plainBatch } from '../journals/plain-batch';
import { Change } from '../writing/change';
import * as items from './routes';

test('what can stand in for an item comes nearest first, and what is in stock before the rest', async () => {
  const database = openNewYear();
  const change = new Change(database);
  const packings = values<string>(database, 'SELECT id FROM packings ORDER BY id');
  const technical = (name: string, ...ingredients: string[]) =>
    change.insert('technical_names', { name, ingredients: JSON.stringify(ingredients) });
  const addItem = (group: string, packing: number, units = 0) => {
    const item = change.insert('stock', { entry_type: 'ITEM', group, packing: packings[packing] ?? null });
    if (units) {
      // Quantities are stored in thousandths, so 5 units become 5000.
      const quantity = units * 1000;
      change.insert('inventory_opening_lots', { item, batch: plainBatch(change, item), quantity });
      // Stock on hand is added up from the moves and not from the opening lots.
      moveStock(change, { kind: 'opening_balance', id: item });
    }
    return item;
  };
  const addGroup = (name: string, technical_name: string | null) =>
    change.insert('stock_groups', { name, technical_name });

  const saaf = technical('MANCOZEB 63% + CARBENDAZIM 12% WP', 'MANCOZEB', 'CARBENDAZIM');
  const own = addGroup('SAAF', saaf);
  const item = addItem(own, 0);
  addItem(own, 1);
  addItem(addGroup('ALPHA', saaf), 0);
  // Added after Alpha and later by name, yet expected before it, since only Zeta has stock.
  addItem(addGroup('ZETA', saaf), 0, 5);
  // The same two actives in another order, case and strength, under another technical name: still
  // a full match.
  addItem(addGroup('SPRINT', technical('CARBENDAZIM 25% + MANCOZEB 50%', 'Carbendazim', 'MANCOZEB')), 0);
  // Shares one active of two. The answer spells it MANCOZEB, as the item asked about does, and not
  // MAN COZEB.
  addItem(addGroup('INDOFIL', technical('MANCOZEB 75 WP', 'MAN COZEB')), 0);
  addItem(addGroup('CONFIDOR', technical('IMIDACLOPRID', 'IMIDACLOPRID')), 0);
  // Without a technical name only other packings of the group can match, so Hose, which has none
  // either, must not show up for Rope.
  const plain = addGroup('ROPE', null);
  const rope = addItem(plain, 0);
  addItem(plain, 1);
  addItem(addGroup('HOSE', null), 0);

  const { read } = answeringBooks(database, [items]);
  const shown = async (id: string) =>
    (await read(`items/${id}/alternatives`)).data.map(
      (one: { match: string; name: string; shared: string[] }) =>
        `${one.match}: ${one.name}${one.match === 'shares' ? ` (${one.shared})` : ''}`,
    );
  expect(await shown(item)).toEqual([
    'pack: Saaf 250ml',
    'same: Zeta 100ml',
    'same: Alpha 100ml',
    'actives: Sprint 100ml',
    'shares: Indofil 100ml (MANCOZEB)',
  ]);
  expect(await shown(rope)).toEqual(['pack: Rope 250ml']);
});
