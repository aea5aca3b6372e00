import { type BooksDatabase, row, rows, run, value, values } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { correctBatch } from '../documents/correct-batch';
import { type BatchDetails, findBatch } from '../documents/item-batch';
import { yearBounds } from '../figures/year-bounds';
import type { Change } from '../writing/change';
import type { Carried, CarryingOver } from './carried-kind';
import { loggedRecords } from './carry-records';

/** Units of a batch of the old year. One that came over before its number and dates were kept has none. */
interface BatchUnits extends Partial<BatchDetails> {
  item: string;
  batch: string;
  quantity: number;
}

export function batchDetails(database: BooksDatabase): Map<string, BatchDetails> {
  const batches = rows<BatchDetails & { id: string }>(
    database,
    'SELECT id, number, manufacturing_date AS manufactured, expiry_date AS expiry FROM stock_batches',
  );
  return new Map(batches.map(({ id, ...details }) => [id, details]));
}

/** A batch of the new year with what it is to be called. */
interface Correction {
  batch: string;
  /** The item that the old year had it of when it came over: a merge there gives its units to another one. */
  itemBefore: string;
  own: BatchDetails & { item: string };
  details: BatchDetails;
  /** Whether the year received more of the batch: then only the opening stock is of another one. */
  isPart: boolean;
}

/**
 * Gives the opening stock the number and the dates that the old year has for it by now, unless somebody has corrected
 * them here. Where the year received no more of the batch, its bills sold that stock, and name what it is now. Answers
 * the batches that have the corrected stock.
 */
export function followBatches<Lot extends BatchUnits>(
  carried: readonly Carried<Lot>[],
  { change, old, restocked, emptied }: CarryingOver,
): Set<string> {
  const { database } = change;
  const corrected = new Set<string>();
  const open = corrections(change, carried, old);
  while (open.length) {
    const free = open.findIndex(one => !open.some(other => isInWay(other, one)));
    const renamed = open.find(({ isPart, own, batch }) => !isPart && own.number !== batch);
    if (free < 0 && renamed) {
      // Two batches change places: for a moment, one of them has a number that nobody types.
      renamed.own = { ...renamed.own, number: renamed.batch };
      change.update('stock_batches', renamed.batch, { number: renamed.batch });
      continue;
    }
    const [next] = open.splice(free, 1);
    if (!next) break;
    const { batch, itemBefore, own, details, isPart } = next;
    const to = (isPart ? openOtherBatch : renameBatch)(change, batch, own.item, details);
    for (const lot of carried) {
      const known = lot.before ?? lot.now;
      const isOfBatch = lot.batch ? lot.batch === batch : known?.batch === batch && known.item === itemBefore;
      if (isOfBatch) lot.batch = to;
    }
    corrected.add(to);
    restocked.add(own.item);
    if (value(database, 'SELECT 1 FROM stock_batches WHERE id = ?', batch)) emptied.add(batch);
    else emptied.delete(batch);
  }
  return corrected;
}

/** Whether a batch still has the number that the other one gets, though its opening stock is to have another. */
function isInWay({ own }: Correction, other: Correction): boolean {
  return own.item === other.own.item && isSame(own, other.details);
}

function corrections<Lot extends BatchUnits>(
  change: Change,
  carried: readonly Carried<Lot>[],
  old: BooksDatabase,
): Correction[] {
  const closed = new Map(carried.flatMap(({ now }) => (now ? [[now.batch, now]] : [])));
  // A batch that had nothing left came over, too, and may get stock only once it is called otherwise.
  const opened = new Set(carried.flatMap(({ before }) => before?.batch ?? []));
  const changed = carried.filter(
    ({ isChanged, before, now }) => isChanged && (before || !opened.has(now?.batch ?? '')),
  );
  const found = new Map<string, Correction>();
  for (const [oldBatch, [lot]] of groupBy(changed, ({ before, now }) => (before ?? now)?.batch ?? '')) {
    const before = lot?.before;
    const batch = lot?.batch ?? oldBatch;
    const details = closed.get(oldBatch) ?? takenInto(oldBatch, carried, old);
    const own = row<Correction['own']>(change.database, OWN_BATCH, batch);
    if (!own || details?.number === undefined || isSame(own, details)) continue;
    const isCorrectedHere =
      before?.number === undefined
        ? loggedRecords(change.database, 'stock_batches', 'changed').has(batch)
        : !isSame(own, before);
    if (isCorrectedHere) continue;
    const itemBefore = (before ?? lot?.now)?.item ?? '';
    const isPart = receivedMore(change, batch);
    found.set(batch, { batch, itemBefore, own, details: detailsOf(details), isPart });
  }
  return [...found.values()];
}

const OWN_BATCH = `SELECT item, number, manufacturing_date AS manufactured, expiry_date AS expiry
  FROM stock_batches WHERE id = ?`;

function isSame(one: Partial<BatchDetails>, other: Partial<BatchDetails>): boolean {
  return (
    one.number === other.number && one.manufactured === other.manufactured && one.expiry === other.expiry
  );
}

function detailsOf({ number = '', manufactured = '', expiry = '' }: Partial<BatchDetails>): BatchDetails {
  return { number, manufactured, expiry };
}

/** Finds the batch that a deleted one turned out to be: the old year has all of it there now. */
function takenInto<Lot extends BatchUnits>(
  gone: string,
  carried: readonly Carried<Lot>[],
  old: BooksDatabase,
): Lot | undefined {
  if (value(old, 'SELECT 1 FROM stock_batches WHERE id = ?', gone)) return undefined;
  const units = (lots: readonly (Lot | null)[]) => lots.reduce((sum, lot) => sum + (lot?.quantity ?? 0), 0);
  const had = carried.flatMap(({ before }) => (before?.batch === gone ? before : []));
  const others = carried.filter(
    ({ now, isChanged }) => isChanged && now?.item === had[0]?.item && now?.batch !== gone,
  );
  const [, taking] =
    [...groupBy(others, ({ now }) => now?.batch ?? '')].find(
      ([, lots]) =>
        units(lots.map(({ now }) => now)) - units(lots.map(({ before }) => before)) === units(had),
    ) ?? [];
  return taking?.[0]?.now ?? undefined;
}

function receivedMore({ database }: Change, batch: string): boolean {
  const more = "SELECT 1 FROM stock_moves WHERE batch = ? AND kind = 'purchases' AND quantity > 0";
  return value(database, more, batch) !== undefined;
}

function renameBatch(change: Change, batch: string, item: string, details: BatchDetails): string {
  const same = findBatch(change.database, item, details);
  correctBatch(change, batch, item, details);
  return same?.id ?? batch;
}

/** Answers the batch to which the opening stock went over, with the goods of last year that wait for their bill. */
function openOtherBatch(change: Change, from: string, item: string, details: BatchDetails): string {
  const { database } = change;
  const { number, manufactured, expiry } = details;
  const to =
    findBatch(database, item, details)?.id ??
    change.insert('stock_batches', { item, number, manufacturing_date: manufactured, expiry_date: expiry });
  change.updateWhere('inventory_opening_lots', { batch: from }, { batch: to });
  const waiting = values<string>(
    database,
    'SELECT id FROM inventory_movements WHERE stock_batch = ? AND movement_date < ?',
    from,
    yearBounds(database).start,
  );
  for (const id of waiting) change.updateWhere('inventory_movements', { id }, { stock_batch: to });
  run(database, 'UPDATE carried_records SET batch = ? WHERE batch = ?', to, from);
  return to;
}
