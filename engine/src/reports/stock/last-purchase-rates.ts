import { type BooksDatabase, tuples } from '@zarvo/service/database';

/** What a unit of each item cost with GST when it was last bought, up to a day. */
export function lastPurchaseRates(database: BooksDatabase, day: string): ReadonlyMap<string, number> {
  const rates = tuples<[item: string, rate: number | null]>(
    database,
    `SELECT stock.id, (
       SELECT price FROM item_lines
       WHERE item = stock.id AND invoice_type = 'PIN' AND date <= ? AND price > 0
       ORDER BY date DESC, entry DESC, position DESC LIMIT 1)
     FROM stock`,
    day,
  );
  return new Map(rates.flatMap(([item, rate]) => (rate === null ? [] : [[item, rate]])));
}
