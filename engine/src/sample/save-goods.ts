/*
 * Writes random goods entries and stock adjustments, and reads back which entries still wait for a
 * bill. Both writers draw an item and one of its batches from the masters and save through the
 * Change they are given. pendingGoods sets the entries against what bills have taken from them.
 */
import { rows } from '@zarvo/service/database';
import { createMovement } from '../goods-movements/save-movement';
import { createAdjustment } from '../stock-adjustments/save-adjustment';
import type { Change } from '../writing/change';
import type { Masters } from './masters';
import type { Random } from './random';

/** Goods that came or went before their bill; returns the entry's id. */
export function saveGoodsEntry(change: Change, random: Random, masters: Masters, date: string): string {
  const item = random.pick(masters.items);
  const batch = random.pick(item.batches);
  const isReceipt = random.chance(0.6);
  const purpose = isReceipt ? 'purchase' : 'sale';
  const { listed } = item;
  // The sign follows the type: a receipt adds 1 to 40 units, a delivery takes away as many. One
  // entry in ten is marked as a return, sales_return for a receipt and purchase_return for a
  // delivery.
  return createMovement(change, {
    id: '',
    product: item.id,
    stock_batch: batch.id,
    party_account: random.pick(isReceipt ? masters.suppliers : masters.customers).account,
    party_name: '',
    movement_type: isReceipt ? 'receipt' : 'delivery',
    business_purpose: random.chance(0.1) ? `${isReceipt ? 'sales' : 'purchase'}_return` : purpose,
    movement_date: date,
    quantity_change: random.between(1, 40) * (isReceipt ? 1 : -1),
    reference: `DC ${random.between(1, 999)}`,
    document_reference: '',
    narration: '',
    item_name: item.name,
    sku: item.sku,
    batch_number: batch.number,
    manufactured: batch.manufactured,
    expiry: batch.expiry,
    unit_cost: 0,
    quoted_unit_price: random.chance(0.5) ? item.purchasePrice : 0,
    price_tax_basis: 'unspecified',
    quantity_conversion_factor: listed.quantity_conversion_factor,
    converted_unit: listed.converted_unit,
    conversion_precision: 3,
    case_quantity: 0,
    pieces_per_case: listed.pieces_per_case,
    conversion_basis: 'units',
  });
}

/** Damage mostly; now and then a count finds more than the books. */
export function saveAdjustment(change: Change, random: Random, masters: Masters, date: string): string {
  const item = random.pick(masters.items);
  // Four of the five quantities are below zero, so one adjustment in five adds a unit.
  return createAdjustment(change, {
    product: item.id,
    stock_batch: random.pick(item.batches).id,
    adjustment_date: date,
    quantity_change: random.pick([-3, -2, -1, -1, 1]),
    reason: 'damage',
    narration: '',
  });
}

export interface PendingGoods {
  movement: string;
  item: string;
  /** In thousandths, above zero for goods that came. */
  pending: number;
}

/** Goods entries with units that no bill has taken. */
export function pendingGoods(change: Change): PendingGoods[] {
  // The left join keeps entries that no bill has touched, and total gives 0 for them where sum
  // would give null and lose them. Multiplying by the sign brings both directions closer to zero:
  // a delivery of -12000 with 5000 taken leaves -7000. Entries at exactly zero drop out, and the
  // oldest come first.
  return rows<PendingGoods>(
    change.database,
    `SELECT goods.id AS movement, goods.product AS item,
       goods.quantity_change - sign(goods.quantity_change) * total(taken.quantity) AS pending
     FROM inventory_movements goods LEFT JOIN invoice_goods_allocations taken ON taken.movement = goods.id
     GROUP BY goods.id HAVING pending <> 0 ORDER BY goods.entry`,
  );
}
