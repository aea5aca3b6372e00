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

/**
 * The journal of goods by pool: goods are in the pool of their bill, but for what an allocation took out of it and put
 * into another. What was moved between the pools by hand has no entry of its own.
 */
export const POOL_MOVES = `(
  SELECT item, trade_channel AS pool, date, kind, quantity, entry, n, source_type, source_id, invoice, party_account,
    batch
  FROM stock_moves
  UNION ALL
  SELECT item, iif(side.value, placed_pool, own_pool), date, kind, iif(side.value, placed, -placed), entry, n,
    source_type, source_id, invoice, party_account, batch
  FROM (
    SELECT move.*, allocation.trade_channel AS placed_pool, max(move.trade_channel) AS own_pool,
      allocation.quantity * sign(sum(move.quantity)) AS placed
    FROM inventory_stock_allocations allocation
    CROSS JOIN stock_moves move
      ON move.source_id = allocation.source_id AND move.source_type = allocation.source_type
    WHERE allocation.trade_channel <> '' GROUP BY allocation.id)
  CROSS JOIN json_each('[0, 1]') side
  WHERE placed_pool <> own_pool
  UNION ALL
  SELECT product, iif(side.value, to_channel, from_channel), transfer_date,
    iif(side.value, 'transfer_in', 'transfer_out'), iif(side.value, quantity, -quantity), 0, 0,
    'transfer', inventory_stock_transfers.id, NULL, NULL, NULL
  FROM inventory_stock_transfers CROSS JOIN json_each('[0, 1]') side
  WHERE from_channel <> to_channel)`;

const inPeriod = (kinds: string) =>
  `coalesce(sum(quantity) FILTER (WHERE date >= @start AND kind IN (${kinds})), 0)`;

const POOLS = `
  SELECT item, pool, coalesce(sum(quantity) FILTER (WHERE date < @start), 0) AS opening,
    ${inPeriod("'purchases', 'sales_returns'")} AS inward, ${inPeriod("'transfer_in'")} AS transferIn,
    -${inPeriod("'sales', 'purchase_returns', 'leakage'")} AS outward, -${inPeriod("'transfer_out'")} AS transferOut,
    sum(quantity) AS closing
  FROM ${POOL_MOVES}
  WHERE date <= @end AND item IN (SELECT value FROM json_each(@items)) GROUP BY item, pool`;

/** What is in neither pool at the close of a day, of all items: choosing some would take longer. */
export function outsidePools(
  database: BooksDatabase,
  day: string,
): Pick<PoolFigures, 'item' | 'pool' | 'closing'>[] {
  return rows(
    database,
    `SELECT item, pool, sum(quantity) AS closing FROM ${POOL_MOVES}
     WHERE pool = '' AND date <= @day GROUP BY item`,
    { day },
  );
}

/** The way of these items through both pools over a period, and of what is in neither. */
export function poolPeriod(database: BooksDatabase, period: Period, items: readonly string[]): PoolFigures[] {
  return rows<PoolFigures>(database, POOLS, { ...period, items: JSON.stringify(items) });
}
