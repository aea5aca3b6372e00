import type { BooksDatabase } from '@zarvo/service/database';
import { billLines } from '../../figures/bill-lines';
import { yearBounds } from '../../figures/year-bounds';

/** What a unit of each item cost with GST when it was last bought, up to a day. */
export function lastPurchaseRates(database: BooksDatabase, day: string): ReadonlyMap<string, number> {
  const period = { start: yearBounds(database).start, end: day };
  // The other columns of a group are those of the row that has the greatest value.
  const bought = billLines<{ item: string; rate: number }>(
    database,
    { types: ['PIN'], period },
    `product_id AS item, included_unit_price AS rate, max(date || printf('%012d%06d', entry, position)) AS latest`,
    'AND units > 0 AND included_unit_price > 0 GROUP BY product_id',
  );
  return new Map(bought.map(({ item, rate }) => [item, rate]));
}
