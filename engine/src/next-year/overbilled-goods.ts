import { type BooksDatabase, rows, run, value } from '@zarvo/service/database';
import { countsOf } from '../figures/goods-counts';
import type { Change, Row } from '../writing/change';

// Goods of the old year of which bills here have more than that year leaves: their entry was deleted, made smaller or
// billed there, too. They are kept as long as a bill has them, and no longer: else they would wait for another one.

export interface Goods extends Row {
  id: string;
  movement_date: string;
  document_reference: string;
  reference: string;
  product: string;
  party_account: string | null;
  stock_batch: string;
  quantity_change: number;
  case_quantity: number;
}

/** Goods as the books keep them, with what bills took of them. */
export interface StoredGoods extends Goods {
  entry: number;
  taken: number;
}

export const GOODS = `
  SELECT goods.*, (SELECT total(quantity) FROM invoice_goods_allocations WHERE movement = goods.id) AS taken
  FROM inventory_movements goods`;

interface OverbilledGoods extends StoredGoods {
  /** What the old year leaves of them. */
  given: number;
}

const KIND = 'overbilled goods';

export function overbilledGoods(database: BooksDatabase): OverbilledGoods[] {
  return rows<OverbilledGoods>(
    database,
    `SELECT goods.*, carried.closed ->> '$.given' AS given FROM carried_records carried
     JOIN (${GOODS}) goods ON goods.id = carried.record WHERE carried.kind = '${KIND}'`,
  );
}

export function keepOverbilled({ database }: Change, id: string, given: number): void {
  run(
    database,
    `INSERT INTO carried_records (kind, record, closed) VALUES ('${KIND}', ?, json_object('given', ?))
     ON CONFLICT (kind, record) DO UPDATE SET closed = excluded.closed`,
    id,
    given,
  );
}

/** Whether there are no more of these goods than their bills have, or the old year leaves. */
export function areOnlyBilled(database: BooksDatabase): boolean {
  return overbilledGoods(database).every(goods => goods.quantity_change === neededOf(goods));
}

export function dropUnbilled(change: Change): void {
  for (const goods of overbilledGoods(change.database)) {
    const needed = neededOf(goods);
    if (!needed) dropGoods(change, goods.id);
    else if (needed !== goods.quantity_change)
      change.update('inventory_movements', goods.id, countsOf(goods, needed));
  }
}

function neededOf({ quantity_change, taken, given }: OverbilledGoods): number {
  return Math.sign(quantity_change) * Math.max(taken, Math.abs(given));
}

export function dropGoods(change: Change, id: string): void {
  change.deleteWhere('inventory_stock_allocations', { source_type: 'inventory_movement', source_id: id });
  change.delete('inventory_movements', id);
  // A restore in the old year may bring them back, and then they wait for their bill as any others do.
  run(change.database, `DELETE FROM carried_records WHERE kind = '${KIND}' AND record = ?`, id);
}

/** Goods that the old year has entered again are those that a bill has here already. */
export function giveBills(change: Change, old: BooksDatabase, entered: Goods): void {
  const lost = overbilledGoods(change.database).find(
    ({ id, product, stock_batch, quantity_change, taken }) =>
      product === entered.product &&
      stock_batch === entered.stock_batch &&
      taken > 0 &&
      taken <= entered.quantity_change * Math.sign(quantity_change) &&
      value(old, 'SELECT 1 FROM inventory_movements WHERE id = ?', id) === undefined,
  );
  if (lost) change.updateWhere('invoice_goods_allocations', { movement: lost.id }, { movement: entered.id });
}
