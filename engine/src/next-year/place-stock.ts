import { type BooksDatabase, value } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import type { Change } from '../change';
import { godownBalances } from '../figures/godown-balances';
import { poolPeriod } from '../figures/pool-period';
import { yearBounds } from '../figures/year-bounds';
import { fitAllocations } from '../stock-pools/allocations';
import { carryRecord } from './carry-records';

/** What lies in one godown or belongs to one pool, in thousandths. */
interface Part {
  item: string;
  place: string;
  quantity: number;
}

/** The opening stock lies in the godowns and belongs to the pools in which the old year left it. */
export function placeOpeningStock(change: Change, old: BooksDatabase, items: ReadonlySet<string>): void {
  const godowns = groupBy(
    godownBalances(old).flatMap(({ item, location, quantity }) => part(item, location, quantity)),
    ({ item }) => item,
  );
  const pools = groupBy(
    poolPeriod(old, yearBounds(old), [...items]).flatMap(({ item, pool, closing }) =>
      part(item, pool, closing),
    ),
    ({ item }) => item,
  );
  for (const item of items) {
    const source = { source_type: 'opening_balance', source_id: item } as const;
    change.deleteWhere('inventory_stock_allocations', source);
    const opening = value<number>(change.database, OPENING, item) ?? 0;
    if (opening <= 0) continue;
    for (const part of paired(godowns.get(item) ?? [], pools.get(item) ?? [])) {
      if (part.location) carryRecord(change, old, 'godowns', part.location);
      change.insert('inventory_stock_allocations', { ...source, ...part });
    }
    fitAllocations(change, 'opening_balance', item);
  }
}

const OPENING = "SELECT sum(quantity) FROM stock_moves WHERE item = ? AND kind = 'opening'";

/** Only what is named and above zero can be placed. */
function part(item: string, place: string, quantity: number): Part[] {
  return place && quantity > 0 ? [{ item, place, quantity }] : [];
}

/** Each unit is placed once, with its godown and its pool: two entries for the same unit would be one too many. */
function paired(godowns: readonly Part[], pools: readonly Part[]) {
  const [lying, belonging] = [godowns.map(part => ({ ...part })), pools.map(part => ({ ...part }))];
  const placed: { location: string | null; trade_channel: string; quantity: number }[] = [];
  while (lying.length || belonging.length) {
    const [godown, pool] = [lying[0], belonging[0]];
    const quantity = Math.min(godown?.quantity ?? Infinity, pool?.quantity ?? Infinity);
    placed.push({ location: godown?.place ?? null, trade_channel: pool?.place ?? '', quantity });
    for (const [parts, part] of [
      [lying, godown],
      [belonging, pool],
    ] as const) {
      if (!part) continue;
      part.quantity -= quantity;
      if (!part.quantity) parts.shift();
    }
  }
  return placed;
}
