/*
 * Saves three godowns and gives each stock source whose moves don't cancel out one allocation,
 * holding its whole net quantity without the sign.
 */
import { run } from '@zarvo/service/database';
import { saveGodown } from '../src/stock-pools/godowns';
import type { Change } from '../src/writing/change';

/** Three godowns, and every stock entry in one of them. */
export function placeEverything(change: Change): void {
  // The SQL picks from these ids by the source's lowest `n` modulo 3: 7 leaves 1, so Store.
  const godowns = ['Shop', 'Store', 'Yard'].map(name => saveGodown(change, { name, code: '' }).id);
  run(
    change.database,
    `INSERT INTO inventory_stock_allocations (id, source_type, source_id, location, quantity)
     SELECT 'placed' || min(n), source_type, source_id, json_extract(?, '$[' || (min(n) % 3) || ']'), abs(sum(quantity))
     FROM stock_moves GROUP BY source_id, source_type HAVING sum(quantity) <> 0`,
    JSON.stringify(godowns),
  );
}
