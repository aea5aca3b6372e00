import type { TradeChannel } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import type { Period } from './year-bounds';

/** In thousandths of a unit; closing = opening + inward + transferIn − outward − transferOut. */
export interface PoolFigures {
  item: string;
  opening: number;
  inward: number;
  transferIn: number;
  outward: number;
  transferOut: number;
}

/** Goods belong to the pool of their bill, but for what an allocation put into another. */
const PARTS = `
  SELECT item, date, kind, quantity FROM stock_moves WHERE trade_channel = @pool AND date <= @end
  UNION ALL
  SELECT item, date, kind, quantity * direction * ((placed_pool = @pool) - (own_pool = @pool))
  FROM (
    SELECT placed.quantity, placed.trade_channel AS placed_pool, max(move.trade_channel) AS own_pool,
      sign(sum(move.quantity)) AS direction, move.item, move.date, move.kind
    FROM inventory_stock_allocations placed
    CROSS JOIN stock_moves move ON move.source_id = placed.source_id AND move.source_type = placed.source_type
    WHERE placed.trade_channel <> '' AND move.date <= @end
    GROUP BY placed.id)
  UNION ALL
  SELECT product, transfer_date, iif(to_channel = @pool, 'transfer_in', 'transfer_out'),
    iif(to_channel = @pool, quantity, -quantity)
  FROM inventory_stock_transfers
  WHERE from_channel <> to_channel AND @pool IN (from_channel, to_channel) AND transfer_date <= @end`;

const inPeriod = (kinds: string) =>
  `coalesce(sum(quantity) FILTER (WHERE date >= @start AND kind IN (${kinds})), 0)`;

/** One pool of every item over a period: wholesale, retail, or the stock that is in neither. */
export function poolPeriod(database: BooksDatabase, period: Period, pool: TradeChannel): PoolFigures[] {
  return rows<PoolFigures>(
    database,
    `SELECT item, coalesce(sum(quantity) FILTER (WHERE date < @start), 0) AS opening,
       ${inPeriod("'purchases', 'sales_returns'")} AS inward, ${inPeriod("'transfer_in'")} AS transferIn,
       -${inPeriod("'sales', 'purchase_returns', 'leakage'")} AS outward, -${inPeriod("'transfer_out'")} AS transferOut
     FROM (${PARTS}) GROUP BY item`,
    { ...period, pool },
  );
}

export function poolClosing(figures: PoolFigures): number {
  return figures.opening + figures.inward + figures.transferIn - figures.outward - figures.transferOut;
}
