import type { ShortStock } from '@zarvo/native-contract/books/bills/bills';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { units } from '../figures/amounts';

/** The batches that these bills took goods from and of which more has gone out than came in. */
export function shortStock(database: BooksDatabase, invoices: readonly string[]): ShortStock[] {
  const found = rows<ShortStock>(
    database,
    `SELECT name, batch_number, -stock AS units FROM (
       SELECT line.name, line.batch_number, min(line.position) AS position,
         (SELECT total(quantity) FROM stock_moves WHERE batch = line.batch_id) AS stock
       FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
       WHERE line.invoice IN (SELECT value FROM json_each(?)) AND bill.invoice_type IN ('SIN', 'PR')
         AND line.batch_id IS NOT NULL AND line.calculation_mode <> 'amount' AND line.quantity > 0
       GROUP BY line.batch_id)
     WHERE stock < 0 ORDER BY position`,
    JSON.stringify(invoices),
  );
  return found.map(short => ({ ...short, units: units(short.units) }));
}
