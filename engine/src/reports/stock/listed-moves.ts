import { goodsNumberInSql } from '../../figures/goods-number';
import type { GoodsMove } from '../../journals/goods-moves';

/** A movement of goods with what people know it by. */
export interface ListedMove {
  item: string;
  date: string;
  kind: GoodsMove['kind'];
  /** In thousandths, above zero for what comes in. */
  quantity: number;
  /** The party, or what the entry is. */
  particulars: string;
  /** That of its delivery note as long as no bill has taken the goods. */
  invoice_number: string;
  /** Empty without a bill. */
  invoice_id: string;
  batch_number: string;
  manufactured: string;
  expiry: string;
}

/** Asked for only where a bill doesn't name the party. */
const OTHER_PARTICULARS = `
  (SELECT nullif(display_name, '') FROM accounts_master WHERE id = move.party_account),
  (SELECT nullif(party_name, '') FROM inventory_movements
   WHERE move.source_type = 'inventory_movement' AND id = move.source_id),
  -- Every entry of damages has this reason, also one of stock that was found.
  (SELECT reason FROM stock_adjustments
   WHERE move.source_type = 'adjustment' AND id = move.source_id AND reason NOT IN ('', 'damage')),
  CASE WHEN move.invoice IS NOT NULL THEN 'Cash'
    WHEN move.source_type = 'adjustment' THEN iif(move.quantity < 0, 'Damage', 'Stock added')
    ELSE iif(move.quantity > 0, 'Goods received', 'Goods delivered') END`;

/** Asked for only without a bill. */
const DELIVERY_NOTE = `
  (SELECT ${goodsNumberInSql('goods')} FROM inventory_movements goods
   WHERE move.source_type = 'inventory_movement' AND goods.id = move.source_id)`;

/**
 * The journal of goods as `ListedMove`s, with `entry` and `n` to order them by, for a report to say which and what it
 * needs of them.
 */
export const GOODS_MOVES = `(
  SELECT move.item, move.date, move.kind, move.quantity, coalesce(bill.id, '') AS invoice_id,
    coalesce(bill.invoice_number, ${DELIVERY_NOTE}, '') AS invoice_number, batch.number AS batch_number,
    batch.manufacturing_date AS manufactured, batch.expiry_date AS expiry,
    coalesce(nullif(party.name, ''), ${OTHER_PARTICULARS}) AS particulars, move.entry, move.n
  FROM stock_moves move
  JOIN stock_batches batch ON batch.id = move.batch
  LEFT JOIN invoice_master bill ON bill.id = move.invoice
  LEFT JOIN invoice_party_details party ON party.id = bill.party)`;
