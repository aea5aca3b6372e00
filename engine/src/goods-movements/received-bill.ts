import type { ReceivedBill } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { type BooksDatabase, row } from '@zarvo/service/database';
import { thousandths, units } from '../figures/amounts';

interface Goods {
  account: string;
  product: string;
  /** On which they came. */
  date: string;
  units: number;
}

/**
 * The supplier's purchase, received on that day or the day before it, that has brought the most units of the item
 * without a delivery note: whoever receives these goods by hand as well has them twice. Of the week before, a bill counts
 * only where it has just as many: other loads of the item come, too.
 */
export function receivedBill(database: BooksDatabase, goods: Goods): ReceivedBill | null {
  const found = row<ReceivedBill>(
    database,
    `SELECT number, date, billed - linked AS units FROM (
       SELECT bill.invoice_number AS number, bill.date, bill.entry, total(line.quantity) AS billed,
         (SELECT total(taken.quantity) FROM invoice_goods_allocations taken
          JOIN invoice_items own ON own.id = taken.invoice_item
          WHERE own.invoice = bill.id AND own.product_id = @product) AS linked
       FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id
       WHERE bill.party_account = @account AND bill.date BETWEEN date(@date, '-7 days') AND @date
         AND +bill.invoice_type = 'PIN' AND line.product_id = @product AND line.calculation_mode <> 'amount'
       GROUP BY bill.id)
     WHERE date >= date(@date, '-1 day') OR billed - linked = @units
     ORDER BY units DESC, entry DESC LIMIT 1`,
    { ...goods, units: thousandths(goods.units) },
  );
  return found && found.units > 0 ? { ...found, units: units(found.units) } : null;
}
