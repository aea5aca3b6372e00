import { row, rows } from '@zarvo/service/database';
import { formatDate } from '@zarvo/values/format';
import { units } from '../figures/amounts';
import { countsOf } from '../figures/goods-counts';
import { takeEntry } from '../figures/take-number';
import { yearBounds } from '../figures/year-bounds';
import type { Row } from '../writing/change';
import { accountOfNewYear } from './carried-accounts';
import { itemOfNewYear } from './carried-items';
import { type CarryingOver, carriedKind, changedFields, followed } from './carried-kind';
import { carryBatch, deletedRecords } from './carry-records';

interface Goods extends Row {
  id: string;
  movement_date: string;
  document_reference: string;
  product: string;
  party_account: string | null;
  stock_batch: string;
  quantity_change: number;
  case_quantity: number;
}

/** Goods as the books keep them, with what bills took of them. */
interface StoredGoods extends Goods {
  entry: number;
  taken: number;
}

const GOODS = `SELECT goods.*, (SELECT total(quantity) FROM invoice_goods_allocations WHERE movement = goods.id) AS taken
  FROM inventory_movements goods`;

/**
 * Goods that wait for their bill, with no more than what is left to be billed, under their old date: they are in the
 * opening stock already, and only the bill is still to come.
 */
export const carriedGoods = carriedKind<Goods>({
  name: 'goods',
  closed({ database }) {
    const open = `SELECT * FROM (${GOODS}) WHERE abs(quantity_change) > taken ORDER BY entry`;
    return byId(
      rows<StoredGoods>(database, open).map(({ taken, ...goods }) => ({
        ...goods,
        ...countsOf(goods, goods.quantity_change - Math.sign(goods.quantity_change) * taken),
      })),
    );
  },
  opened(database) {
    const earlier = 'SELECT * FROM inventory_movements WHERE movement_date < ?';
    return byId(rows<Goods & { entry: number }>(database, earlier, yearBounds(database).start));
  },
  carry(carried, context) {
    const { change, old, notices, emptied } = context;
    for (const { record, before, now, isChanged } of carried) {
      if (!isChanged) continue;
      const own = row<StoredGoods>(change.database, `SELECT * FROM (${GOODS}) WHERE id = ?`, record);
      if (!own) {
        if (!now || deletedRecords(change.database, 'inventory_movements').has(record)) continue;
        change.insert('inventory_movements', { ...inNewYear(now, context), entry: takeEntry(change) });
        continue;
      }
      emptied.add(own.stock_batch);
      const sign = Math.sign((own.taken ? own : (now ?? own)).quantity_change);
      const quantity = followed(own.quantity_change, before?.quantity_change ?? 0, now?.quantity_change ?? 0);
      const left = Math.max(0, sign * quantity);
      if (own.taken) {
        if (own.taken > left) {
          const entered = row<StoredGoods>(old, `SELECT * FROM (${GOODS}) WHERE id = ?`, record);
          notices.add(billedTooMuch(own, own.taken - left, entered));
        }
        change.update('inventory_movements', record, countsOf(own, sign * Math.max(left, own.taken)));
      } else if (now && left) {
        const changed = changedFields(before, inNewYear(now, context));
        change.update('inventory_movements', record, { ...changed, ...countsOf(now, sign * left) });
      } else {
        const source = { source_type: 'inventory_movement', source_id: record };
        change.deleteWhere('inventory_stock_allocations', source);
        change.delete('inventory_movements', record);
      }
    }
  },
});

/** Goods by their id, without the number of their entry, which is each year's own. */
function byId(goods: readonly (Goods & { entry: number })[]): ReadonlyMap<string, Goods> {
  return new Map(goods.map(({ entry: _, ...rest }) => [rest.id, rest]));
}

function inNewYear(goods: Goods, { change, old, notices }: CarryingOver): Goods {
  const product = itemOfNewYear(change, old, goods.product, notices);
  const party_account = goods.party_account && accountOfNewYear(change, old, goods.party_account, notices);
  return {
    ...goods,
    product,
    party_account,
    stock_batch: carryBatch(change, old, goods.stock_batch, product),
  };
}

/** Why bills have more of the goods than came, in thousandths, and what to do: `entered` is last year's own entry. */
function billedTooMuch(
  { movement_date, document_reference }: Goods,
  quantity: number,
  entered: StoredGoods | undefined,
): string {
  const name = `The goods of ${formatDate(movement_date)}${document_reference && ` (${document_reference})`}`;
  const many = units(quantity);
  if (entered?.taken) return `${name} were billed in both years: take ${many} of them off one of the bills.`;
  const missing = entered ? `last year's entry has ${many} fewer now` : "last year's entry of them is gone";
  return `${name} are billed here, but ${missing}: enter ${many} there again, or take as many off the bill.`;
}
