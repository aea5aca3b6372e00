/*
 * Joins an item's stored opening lots with the figures of their batches. Sums are made in the
 * stored thousandths and turned into units only for the answer.
 */
import type { OpeningLots } from '@zarvo/native-contract/books/opening-stock/opening-lots';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { units } from '../figures/amounts';
import { itemBatches } from './item-batches';

/** In the order in which they were entered. */
export function readLots(database: BooksDatabase, item: string): OpeningLots {
  const batches = itemBatches(database, item);
  const found = rows<{ id: string; batch: string; quantity: number }>(
    database,
    'SELECT id, batch, quantity FROM inventory_opening_lots WHERE item = ? ORDER BY id',
    item,
  );
  // Counts a batch once however many lots share it, whereas the lots are added up singly; a
  // difference of 0 means that both agree.
  const declared = [...batches.values()].reduce((sum, batch) => sum + batch.opening, 0);
  const allocated = found.reduce((sum, lot) => sum + lot.quantity, 0);
  return {
    declared_quantity: units(declared),
    allocated_quantity: units(allocated),
    difference: units(declared - allocated),
    lots: found.map(({ id, batch, quantity }) => {
      // Lines, out and on hand belong to the batch, so two lots of one batch show the same figures
      // and these must not be summed over lots.
      const use = batches.get(batch);
      return {
        id,
        stock_batch: batch,
        batch: use?.number ?? '',
        manufactured: use?.manufactured ?? '',
        expiry: use?.expiry ?? '',
        quantity: units(quantity),
        lines: use?.lines ?? 0,
        out: units(use?.out ?? 0),
        on_hand: units(use?.onHand ?? 0),
      };
    }),
  };
}
