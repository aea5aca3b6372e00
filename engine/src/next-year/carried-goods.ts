/*
 * Carries goods that are not fully billed into the new year and keeps their quantity in step while
 * either year can still bill them. `closed` gives the unbilled rest of the old year, `opened` the
 * rows that came over, and `carry` merges a change with what the new year has billed. A row never
 * falls below its billed quantity; the shortfall becomes a notice, and the quantity really given
 * is kept beside it.
 */
import { row, rows } from '@zarvo/service/database';
import { formatDate } from '@zarvo/values/format';
import { units } from '../figures/amounts';
import { countsOf } from '../figures/goods-counts';
import { takeEntry } from '../figures/take-number';
import { yearBounds } from '../figures/year-bounds';
import { accountOfNewYear } from './carried-accounts';
import { itemOfNewYear } from './carried-items';
import { type CarryingOver, carriedKind, changedFields, followed } from './carried-kind';
import { carryBatch, deletedRecords } from './carry-records';
import {
  areOnlyBilled,
  dropGoods,
  dropUnbilled,
  GOODS,
  type Goods,
  giveBills,
  keepOverbilled,
  overbilledGoods,
  type StoredGoods,
} from './overbilled-goods';

/**
 * Goods that wait for their bill, with no more than what is left to be billed, under their old date: they are in the
 * opening stock already, and only the bill is still to come.
 */
export const carriedGoods = carriedKind<Goods>({
  name: 'goods',
  // The sign gives the direction and `taken` has none: a movement of -10 with 4 taken leaves -6,
  // one of 10 leaves 6.
  closed({ database }) {
    const open = `SELECT * FROM (${GOODS}) WHERE abs(quantity_change) > taken ORDER BY entry`;
    return byId(
      rows<StoredGoods>(database, open).map(({ taken, ...goods }) => ({
        ...goods,
        ...countsOf(goods, goods.quantity_change - Math.sign(goods.quantity_change) * taken),
      })),
    );
  },
  // Goods keep their old date when they come over, so a date before the year's start marks them.
  opened(database) {
    const earlier = 'SELECT * FROM inventory_movements WHERE movement_date < ?';
    return byId(rows<Goods & { entry: number }>(database, earlier, yearBounds(database).start));
  },
  isRight: areOnlyBilled,
  carry(carried, context) {
    const { change, old, notices, emptied } = context;
    // An overbilled row shows the billed quantity, not what the old year gives, so that figure has
    // to be read from here before a change is applied.
    const given = new Map(overbilledGoods(change.database).map(goods => [goods.id, goods.given]));
    for (const { record, before, now, isChanged } of carried) {
      if (!isChanged) continue;
      const own = row<StoredGoods>(change.database, `SELECT * FROM (${GOODS}) WHERE id = ?`, record);
      if (!own) {
        // Goods that the new year deleted itself do not come back.
        if (!now || deletedRecords(change.database, 'inventory_movements').has(record)) continue;
        const goods = inNewYear(now, context);
        change.insert('inventory_movements', { ...goods, entry: takeEntry(change) });
        giveBills(change, old, goods);
        continue;
      }
      emptied.add(own.stock_batch);
      // Once bills have taken goods, their direction is that of the own row; until then the old
      // year may still turn it.
      const sign = Math.sign((own.taken ? own : (now ?? own)).quantity_change);
      const known = given.get(record) ?? own.quantity_change;
      // A side without the goods counts as 0. If 10 came over, all were billed and the old year
      // now has 6, `left` is 6: the notice tells of 4, 6 is kept as given and the row stays at 10.
      const quantity = followed(known, before?.quantity_change ?? 0, now?.quantity_change ?? 0);
      const left = Math.max(0, sign * quantity);
      if (own.taken) {
        if (own.taken > left) {
          const entered = row<StoredGoods>(old, `SELECT * FROM (${GOODS}) WHERE id = ?`, record);
          notices.add(billedTooMuch(own, own.taken - left, entered));
        }
        // Also runs when the shortfall is over, or the figure kept earlier would go stale.
        if (own.taken > left || given.has(record)) keepOverbilled(change, record, sign * left);
        change.update('inventory_movements', record, countsOf(own, sign * Math.max(left, own.taken)));
      } else if (now && left) {
        const changed = changedFields(before, inNewYear(now, context));
        change.update('inventory_movements', record, { ...changed, ...countsOf(now, sign * left) });
      } else {
        // No bill holds the goods and nothing is left of them.
        dropGoods(change, record);
      }
    }
    dropUnbilled(change);
  },
});

/** Goods by their id, without the number of their entry, which is each year's own. */
function byId(goods: readonly (Goods & { entry: number })[]): ReadonlyMap<string, Goods> {
  return new Map(goods.map(({ entry: _, ...rest }) => [rest.id, rest]));
}

function inNewYear(goods: Goods, { change, old, notices }: CarryingOver): Goods {
  // The product comes first, because the batch is carried over under the new year's product.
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
  { movement_date, document_reference, reference }: Goods,
  quantity: number,
  entered: StoredGoods | undefined,
): string {
  const number = document_reference || reference;
  const name = `The goods of ${formatDate(movement_date)}${number && ` (${number})`}`;
  const many = units(quantity);
  // If the old year has billed them too, entering the goods again would not help, so the advice is
  // to shorten a bill.
  if (entered?.taken) return `${name} were billed in both years: take ${many} of them off one of the bills.`;
  const missing = entered ? `last year's entry has ${many} fewer now` : "last year's entry of them is gone";
  return `${name} are billed here, but ${missing}: enter ${many} there again, or take as many off the bill.`;
}
