import type { ShortStock } from '@zarvo/native-contract/books/bills/bills';
import { type BooksDatabase, rows, tuples } from '@zarvo/service/database';
import { titleCaseItemName } from '@zarvo/values/item-name';
import { units } from '../figures/amounts';

/** Of what these bills took goods from more has gone out than came in: batches, else godowns of their items. */
export function shortStock(database: BooksDatabase, invoices: readonly string[]): ShortStock[] {
  const batches = shortBatches(database, invoices);
  const isNamed = ({ name }: ShortStock) => batches.some(batch => batch.name === name);
  return [...batches, ...shortGodowns(database, invoices).filter(short => !isNamed(short))];
}

// Here a type counts only once the bill is found by its id: the index of types would lead through all sales of the year.

function shortBatches(database: BooksDatabase, invoices: readonly string[]): ShortStock[] {
  const found = rows<ShortStock>(
    database,
    `SELECT name, batch_number, -stock AS units FROM (
       SELECT line.name, line.batch_number, min(line.position) AS position,
         (SELECT total(quantity) FROM stock_moves WHERE batch = line.batch_id) AS stock
       FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
       WHERE line.invoice IN (SELECT value FROM json_each(?)) AND +bill.invoice_type IN ('SIN', 'PR')
         AND line.batch_id IS NOT NULL AND line.calculation_mode <> 'amount' AND line.quantity > 0
       GROUP BY line.batch_id)
     WHERE stock < 0 ORDER BY position`,
    JSON.stringify(invoices),
  );
  return found.map(short => ({ ...short, units: units(short.units) }));
}

/** Bills fill in godowns by themselves, and nobody may have looked at them. */
function shortGodowns(database: BooksDatabase, invoices: readonly string[]): ShortStock[] {
  const found = rows<ShortStock>(
    database,
    `SELECT name, '' AS batch_number, godown, -stock AS units FROM (
       SELECT line.name, godowns.name AS godown, min(line.position) AS position,
         (SELECT total(moved) FROM inventory_stock_allocations
          WHERE item = line.product_id AND location = godowns.id)
         + (SELECT total(iif(to_location = godowns.id, quantity, 0) - iif(from_location = godowns.id, quantity, 0))
            FROM inventory_stock_transfers WHERE product = line.product_id) AS stock
       FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
       JOIN inventory_stock_allocations placed ON placed.source_id = line.id AND placed.source_type = 'invoice_item'
       JOIN godowns ON godowns.id = placed.location
       WHERE line.invoice IN (SELECT value FROM json_each(?)) AND +bill.invoice_type IN ('SIN', 'PR')
       GROUP BY line.product_id, godowns.id)
     WHERE stock < 0 ORDER BY position`,
    JSON.stringify(invoices),
  );
  return found.map(short => ({ ...short, units: units(short.units) }));
}

/** What is there of each batch that a purchase or a customer's return has brought; nothing for other bills. */
export function broughtStock(database: BooksDatabase, invoice: string): Map<string, number> {
  const brought = tuples<[string, number]>(
    database,
    `SELECT DISTINCT batch_id, (SELECT total(quantity) FROM stock_moves WHERE batch = batch_id)
     FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
     WHERE line.invoice = ? AND +bill.invoice_type IN ('PIN', 'SR') AND batch_id IS NOT NULL`,
    invoice,
  );
  return new Map(brought);
}

/** The batches of which there was more before a bill was corrected, and of which more has gone out than came in now. */
export function shortSince(database: BooksDatabase, before: ReadonlyMap<string, number>): ShortStock[] {
  const short = rows<{ id: string; product: string; packing: string; number: string; stock: number }>(
    database,
    `SELECT batch.id, product.name AS product, coalesce(packing.label, '') AS packing, batch.number,
       (SELECT total(quantity) FROM stock_moves WHERE batch = batch.id) AS stock
     FROM stock_batches batch
     JOIN stock item ON item.id = batch.item
     JOIN stock_groups product ON product.id = item."group"
     LEFT JOIN packings packing ON packing.id = item.packing
     WHERE batch.id IN (SELECT value FROM json_each(?)) AND stock < 0`,
    JSON.stringify([...before.keys()]),
  );
  return short
    .filter(({ id, stock }) => stock < (before.get(id) ?? 0))
    .map(({ product, packing, number, stock }) => ({
      name: titleCaseItemName(product, packing),
      batch_number: number,
      units: units(-stock),
    }));
}
