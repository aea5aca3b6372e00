import type { TradeChannel } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import type { Period } from './year-bounds';

/** In thousandths of a unit; closing = opening + inward + transferIn − outward − transferOut. */
export interface PoolFigures {
  item: string;
  /** Empty for stock in neither pool. */
  pool: TradeChannel;
  opening: number;
  inward: number;
  transferIn: number;
  outward: number;
  transferOut: number;
  closing: number;
}

/** Goods are in the pool of their bill, but for what an allocation took out of it and put into another. */
const PARTS = `
  SELECT item, trade_channel AS pool, date, kind, quantity FROM stock_moves
  UNION ALL
  SELECT item, iif(side.value, placed_pool, own_pool), date, kind, quantity * iif(side.value, 1, -1)
  FROM (
    SELECT placed.trade_channel AS placed_pool, max(move.trade_channel) AS own_pool, move.item, move.date, move.kind,
      placed.quantity * sign(sum(move.quantity)) AS quantity
    FROM inventory_stock_allocations placed
    CROSS JOIN stock_moves move ON move.source_id = placed.source_id AND move.source_type = placed.source_type
    WHERE placed.trade_channel <> '' GROUP BY placed.id)
  CROSS JOIN json_each('[0, 1]') side
  UNION ALL
  SELECT product, to_channel, transfer_date, 'transfer_in', quantity FROM inventory_stock_transfers
  WHERE from_channel <> to_channel
  UNION ALL
  SELECT product, from_channel, transfer_date, 'transfer_out', -quantity FROM inventory_stock_transfers
  WHERE from_channel <> to_channel`;

const inPeriod = (kinds: string) =>
  `coalesce(sum(quantity) FILTER (WHERE date >= @start AND kind IN (${kinds})), 0)`;

const POOLS = `
  SELECT item, pool, coalesce(sum(quantity) FILTER (WHERE date < @start), 0) AS opening,
    ${inPeriod("'purchases', 'sales_returns'")} AS inward, ${inPeriod("'transfer_in'")} AS transferIn,
    -${inPeriod("'sales', 'purchase_returns', 'leakage'")} AS outward, -${inPeriod("'transfer_out'")} AS transferOut,
    sum(quantity) AS closing
  FROM (${PARTS})
  WHERE date <= @end AND item IN (SELECT value FROM json_each(@items)) GROUP BY item, pool`;

/** The way of these items through both pools over a period, and of what is in neither. */
export function poolPeriod(database: BooksDatabase, period: Period, items: readonly string[]): PoolFigures[] {
  return rows<PoolFigures>(database, POOLS, { ...period, items: JSON.stringify(items) });
}
