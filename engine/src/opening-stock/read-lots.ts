import type { OpeningLots } from '@zarvo/native-contract/books/opening-lots';
import { type BooksDatabase, prepared } from '@zarvo/service/database';
import { units } from '../figures/amounts';
import { itemBatches } from './item-batches';

/** In the order in which they were entered. */
export function readLots(database: BooksDatabase, item: string): OpeningLots {
  const batches = itemBatches(database, item);
  const rows = prepared(
    database,
    'SELECT id, batch, quantity FROM inventory_opening_lots WHERE item = ? ORDER BY id',
  ).all(item) as { id: string; batch: string; quantity: number }[];
  const declared = [...batches.values()].reduce((sum, batch) => sum + batch.opening, 0);
  const allocated = rows.reduce((sum, lot) => sum + lot.quantity, 0);
  return {
    declared_quantity: units(declared),
    allocated_quantity: units(allocated),
    difference: units(declared - allocated),
    lots: rows.map(({ id, batch, quantity }) => {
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
