import { rows } from '@zarvo/service/database';
import { counted, firstNames } from '@zarvo/values/format';
import { groupBy } from '@zarvo/values/group-by';
import { units } from '../figures/amounts';
import { godownBalances } from '../figures/godown-balances';
import { itemsByName } from '../figures/items-by-name';
import { poolPeriod } from '../figures/pool-period';
import { yearBounds } from '../figures/year-bounds';
import { fitAllocations } from '../stock-pools/allocations';
import { itemOfNewYear } from './carried-items';
import { type ClosedYear, carriedKind, followed } from './carried-kind';
import { carryRecord, godownOfNewYear } from './carry-records';

/** Units of an item, in thousandths, with the godown in which they lie and the pool to which they belong. */
interface Placed {
  item: string;
  location: string | null;
  trade_channel: string;
  quantity: number;
}

const OPENING = 'opening_balance';
const PLACED = `
  SELECT source_id AS item, location, trade_channel, sum(quantity) AS quantity
  FROM inventory_stock_allocations WHERE source_type = '${OPENING}' GROUP BY source_id, location, trade_channel`;

/** The opening stock lies in the godowns and belongs to the pools in which the old year left it. */
export const carriedPlaces = carriedKind<Placed>({
  name: 'place',
  closed: year =>
    byPlace(
      closedParts(year).flatMap(({ item, quantity, godowns, pools }) =>
        upTo(quantity, paired(godowns, pools)).map(place => ({ item, ...place })),
      ),
    ),
  opened: database => byPlace(rows<Placed>(database, PLACED)),
  carry(carried, { change, old, notices, restocked }) {
    for (const place of carried) {
      if (!place.isChanged) continue;
      place.item ??= place.now
        ? itemOfNewYear(change, old, place.now.item, notices)
        : (place.before?.item ?? null);
    }
    const own = groupBy(rows<Placed>(change.database, PLACED), ({ item }) => item);
    const inNewYear = (place: Placed | null): Placed[] => {
      if (!place) return [];
      const { location } = place;
      return [{ ...place, location: location && godownOfNewYear(change.database, old, location) }];
    };
    for (const [item, places] of groupBy(carried, place => place.item)) {
      if (!item || !places.some(({ isChanged }) => isChanged)) continue;
      const had = unitsAt(own.get(item) ?? []);
      const came = unitsAt(places.flatMap(({ before }) => inNewYear(before)));
      const comes = unitsAt(places.flatMap(({ now }) => inNewYear(now)));
      change.deleteWhere('inventory_stock_allocations', { source_type: OPENING, source_id: item });
      for (const place of new Set([...comes.keys(), ...had.keys()])) {
        const quantity = followed(had.get(place) ?? 0, came.get(place) ?? 0, comes.get(place) ?? 0);
        if (quantity <= 0) continue;
        const [location, trade_channel]: [string, string] = JSON.parse(place);
        if (location) carryRecord(change, old, 'godowns', location);
        change.insert('inventory_stock_allocations', {
          source_type: OPENING,
          source_id: item,
          location: location || null,
          trade_channel,
          quantity,
        });
      }
      restocked.add(item);
    }
    for (const item of restocked) fitAllocations(change, OPENING, item);
  },
});

/**
 * Tells of goods that left several godowns or pools, and nobody said which: the last one opens without them. As long as
 * the old year learns it, the new one follows.
 */
export function takenFromLastPlace(year: ClosedYear): string[] {
  const missing = new Map(
    closedParts(year).map(({ item, quantity, godowns, pools }) => {
      const tooMany = [godowns, pools].map(parts =>
        parts.length > 1 ? parts.reduce((sum, part) => sum + part.quantity, -quantity) : 0,
      );
      return [item, Math.max(...tooMany)];
    }),
  );
  const named = itemsByName(year.database).flatMap(({ id, name }) => {
    const quantity = missing.get(id) ?? 0;
    return quantity > 0 ? `${name} (${counted(units(quantity), 'unit')})` : [];
  });
  if (!named.length) return [];
  return [
    `Nobody said from which godown or pool these went, so the last one opens without them: ${firstNames(named, 'item')}. Say it in Stock Transfer / Godowns (3 J) of the old year, under “Stock locations”, and this one follows.`,
  ];
}

interface ClosedParts {
  item: string;
  quantity: number;
  godowns: readonly Part[];
  pools: readonly Part[];
}

/** What there is of each item, and how much of it each godown and each pool has. */
function closedParts({ database, stock }: ClosedYear): ClosedParts[] {
  const ofItem = (parts: readonly Part[]) => groupBy(parts, ({ item }) => item);
  const godowns = ofItem(
    godownBalances(database).flatMap(({ item, location, quantity }) => part(item, location, quantity)),
  );
  const items = stock.map(({ item }) => item);
  const pools = ofItem(
    poolPeriod(database, yearBounds(database), items).flatMap(({ item, pool, closing }) =>
      part(item, pool, closing),
    ),
  );
  return stock.map(({ item, batches }) => ({
    item,
    quantity: batches.reduce((sum, batch) => sum + batch.quantity, 0),
    godowns: godowns.get(item) ?? [],
    pools: pools.get(item) ?? [],
  }));
}

function byPlace(places: readonly Placed[]): ReadonlyMap<string, Placed> {
  return new Map(places.map(place => [`${place.item} ${placeOf(place)}`, place]));
}

function placeOf({ location, trade_channel }: Placed): string {
  return JSON.stringify([location ?? '', trade_channel]);
}

function unitsAt(places: readonly Placed[]): Map<string, number> {
  const units = new Map<string, number>();
  for (const place of places) {
    const at = placeOf(place);
    units.set(at, (units.get(at) ?? 0) + place.quantity);
  }
  return units;
}

/** What lies in one godown or belongs to one pool. */
interface Part {
  item: string;
  place: string;
  quantity: number;
}

/** The part that can be placed: only what has a named place and a quantity above zero. */
function part(item: string, place: string, quantity: number): Part[] {
  return place && quantity > 0 ? [{ item, place, quantity }] : [];
}

/** Each unit is placed once, with its godown and its pool: two entries for the same unit would be one too many. */
function paired(godowns: readonly Part[], pools: readonly Part[]) {
  const [lying, belonging] = [godowns.map(part => ({ ...part })), pools.map(part => ({ ...part }))];
  const placed: Omit<Placed, 'item'>[] = [];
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

/** Cuts placed units to the quantity that there is, as allocations are kept. */
function upTo(quantity: number, placed: readonly Omit<Placed, 'item'>[]): Omit<Placed, 'item'>[] {
  let left = quantity;
  return placed.flatMap(place => {
    const kept = Math.min(place.quantity, left);
    left -= Math.max(kept, 0);
    return kept > 0 ? [{ ...place, quantity: kept }] : [];
  });
}
