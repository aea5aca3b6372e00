/*
 * Reads the inventory movements of one kind in a period whose rows in the stock journal carry no
 * invoice yet. GOODS joins them to batch and party and picks a unit price; unbilledGoods runs it
 * and swaps that price for the amount of the units moved.
 */
import { type BooksDatabase, rows } from '@zarvo/service/database';
import type { STOCK_KINDS } from '../schema/stock-tables';
import { worth } from './amounts';
import { goodsNumberInSql } from './goods-number';
import type { Period } from './year-bounds';

export interface UnbilledGoods {
  id: string;
  date: string;
  reference: string;
  /**
   * Empty where the move has no party account; party_name then comes from the entry itself.
   */
  party_account: string;
  party_name: string;
  place: string;
  item: string;
  batch: string;
  /** In thousandths, above zero whichever way they went. */
  units: number;
  /** In paise; null without a price. */
  amount: number | null;
}

/**
 * Purchases and their returns use the unit cost unless it is zero or null; then, as for the other
 * kinds, the quoted price counts.
 */
const GOODS = `
  SELECT goods.id, move.date, ${goodsNumberInSql('goods')} AS reference,
    coalesce(move.party_account, '') AS party_account,
    coalesce(account.display_name, goods.party_name) AS party_name, coalesce(account.city, '') AS place,
    move.item, batch.number AS batch, abs(move.quantity) AS units,
    -- What the shop itself paid is no price for its customers.
    coalesce(nullif(iif(move.kind IN ('purchases', 'purchase_returns'), goods.unit_cost, 0), 0),
      goods.quoted_unit_price) AS price
  FROM inventory_movements goods
  -- In this order: the entries of goods are few beside all that moves in a year.
  CROSS JOIN stock_moves move ON move.source_id = goods.id AND move.source_type = 'inventory_movement'
  JOIN stock_batches batch ON batch.id = move.batch
  LEFT JOIN accounts_master account ON account.id = move.party_account
  WHERE move.invoice IS NULL AND move.kind = @kind
    AND move.date BETWEEN @start AND @end
  ORDER BY move.date, move.entry`;

/** Goods that came or went in the period, as far as no bill has taken them yet. */
export function unbilledGoods(
  database: BooksDatabase,
  kind: (typeof STOCK_KINDS)[number],
  period: Period,
): UnbilledGoods[] {
  const found = rows<Omit<UnbilledGoods, 'amount'> & { price: number }>(database, GOODS, { ...period, kind });
  // A price of zero is treated like none, so the amount is null and not 0.
  return found.map(({ price, ...goods }) => ({ ...goods, amount: price ? worth(price, goods.units) : null }));
}
