import { type BooksDatabase, rows } from '@zarvo/service/database';
import { yearBounds } from './year-bounds';

/** An item's goods that move apart from their bills, in thousandths: above zero for those that came. */
export interface WaitingGoods {
  item: string;
  /** Moved this year up to the day, less what bills took by then. */
  waiting: number;
  /** Moved in an earlier year. */
  carried: number;
  /** What this year's bills leave of them by the day: of those that came, and below zero of those that went. */
  carriedIn: number;
  carriedOut: number;
}

const GOODS = `
  SELECT product AS item, movement_date < @start AS is_carried, quantity_change AS whole,
    iif(movement_date <= @day, quantity_change, 0) AS moved,
    sign(quantity_change) * (
      SELECT coalesce(sum(taken.quantity), 0) FROM invoice_goods_allocations taken
      JOIN invoice_items line ON line.id = taken.invoice_item JOIN invoice_master bill ON bill.id = line.invoice
      WHERE taken.movement = goods.id AND bill.date <= @day) AS billed
  FROM inventory_movements goods`;

export function waitingGoods(database: BooksDatabase, day: string): ReadonlyMap<string, WaitingGoods> {
  const found = rows<WaitingGoods>(
    database,
    `SELECT item, sum(iif(is_carried, 0, moved - billed)) AS waiting, sum(iif(is_carried, whole, 0)) AS carried,
       sum(iif(is_carried, max(whole - billed, 0), 0)) AS carriedIn,
       sum(iif(is_carried, min(whole - billed, 0), 0)) AS carriedOut
     FROM (${GOODS}) GROUP BY item`,
    { start: yearBounds(database).start, day },
  );
  return new Map(found.map(goods => [goods.item, goods]));
}
