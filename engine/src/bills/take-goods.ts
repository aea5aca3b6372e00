import type { GoodsAllocation } from '@zarvo/native-contract/books/document-fields';
import { rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { thousandths, units } from '../figures/amounts';
import type { Change } from '../writing/change';

/** Notes from which earlier goods in or out a bill line takes its units, in place of what it took before. */
export function takeGoods(change: Change, line: string, taken: readonly GoodsAllocation[]): void {
  change.deleteWhere('invoice_goods_allocations', { invoice_item: line });
  for (const { movement_id, quantity, reference, movement_date } of taken) {
    const milli = thousandths(quantity);
    if (milli <= 0) throw new Refusal(400, 'Enter how many units to take from each goods entry.');
    change.insert('invoice_goods_allocations', {
      invoice_item: line,
      movement: movement_id,
      quantity: milli,
      reference,
      movement_date,
    });
  }
}

interface TakenGoods {
  number: number;
  name: string;
  is_item: number;
  is_kind: number;
  /** What all lines took from the entry, and what the entry has. */
  taken: number;
  available: number;
}

/** Refuses a stored bill that takes more than an entry has, or other goods. */
export function refuseWrongGoods(change: Change, invoice: string): void {
  const found = rows<TakenGoods>(
    change.database,
    `SELECT line.position AS number, line.name, goods.product IS line.product_id AS is_item,
       goods.movement_type = iif(bill.invoice_type IN ('PIN', 'SR'), 'receipt', 'delivery') AS is_kind,
       (SELECT total(quantity) FROM invoice_goods_allocations WHERE movement = goods.id) AS taken,
       abs(goods.quantity_change) AS available
     FROM invoice_master bill
     JOIN invoice_items line ON line.invoice = bill.id
     JOIN invoice_goods_allocations part ON part.invoice_item = line.id
     JOIN inventory_movements goods ON goods.id = part.movement
     WHERE bill.id = ? ORDER BY line.position, part.id`,
    invoice,
  );
  for (const goods of found) {
    const problem = goodsProblem(goods);
    if (problem) throw new Refusal(400, `Line ${goods.number} (${goods.name}): ${problem}`);
  }
}

function goodsProblem(goods: TakenGoods): string {
  if (!goods.is_item) return 'the goods entry is of another item.';
  if (!goods.is_kind) return 'goods that came are billed on purchases, goods that went on sales.';
  const left = units(goods.available - goods.taken);
  return left < 0 ? `the goods entry has ${-left} fewer units than are billed from it.` : '';
}
