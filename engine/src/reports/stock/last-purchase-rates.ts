import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { CHARGED_PRICE } from '../../figures/gst-lines';
import type { TaxMode } from '../../figures/line-cost';

/** What a unit cost when its item was last bought, in rupees. */
export interface LastPurchase extends Record<TaxMode, number> {
  date: string;
}

/** Under this name the books keep the last purchase of each item before the year. */
export const LAST_PURCHASES = 'last purchases';

/** What each item cost when it was last bought, up to a day. An earlier year's purchase counts until there is another. */
export function lastPurchaseRates(database: BooksDatabase, day: string): ReadonlyMap<string, LastPurchase> {
  const earlier = tuples<[item: string, closed: string]>(
    database,
    // Of items that were merged, the newest purchase counts.
    `SELECT item, closed FROM carried_records WHERE kind = '${LAST_PURCHASES}' AND item IS NOT NULL
     ORDER BY closed ->> '$.date'`,
  );
  const own = tuples<[item: string, date: string, inclusive: number, exclusive: number]>(
    database,
    `SELECT stock.id, bill.date, included_unit_price, ${CHARGED_PRICE}
     FROM stock CROSS JOIN invoice_items line CROSS JOIN invoice_master bill ON bill.id = line.invoice
     WHERE line.id = (
       SELECT line FROM item_lines
       WHERE item = stock.id AND invoice_type = 'PIN' AND date <= ? AND price > 0
       ORDER BY date DESC, entry DESC, position DESC LIMIT 1)`,
    day,
  );
  const rates = new Map<string, LastPurchase>(earlier.map(([item, closed]) => [item, JSON.parse(closed)]));
  for (const [item, date, inclusive, exclusive] of own) rates.set(item, { date, inclusive, exclusive });
  return rates;
}
