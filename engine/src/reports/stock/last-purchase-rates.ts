import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { CHARGED_PRICE } from '../../figures/gst-lines';
import type { TaxMode } from '../../figures/line-cost';

const PRICE = { inclusive: 'included_unit_price', exclusive: CHARGED_PRICE };

/** What a unit of each item cost when it was last bought, up to a day. */
export function lastPurchaseRates(
  database: BooksDatabase,
  day: string,
  taxMode: TaxMode,
): ReadonlyMap<string, number> {
  const rates = tuples<[item: string, rate: number | null]>(
    database,
    `SELECT stock.id, (
       SELECT ${PRICE[taxMode]} FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
       WHERE line.id = (
         SELECT line FROM item_lines
         WHERE item = stock.id AND invoice_type = 'PIN' AND date <= ? AND price > 0
         ORDER BY date DESC, entry DESC, position DESC LIMIT 1))
     FROM stock`,
    day,
  );
  return new Map(rates.flatMap(([item, rate]) => (rate === null ? [] : [[item, rate]])));
}
