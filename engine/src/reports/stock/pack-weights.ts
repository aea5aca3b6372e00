/*
 * Reads each item's packing and keeps those whose converted unit is the kilogram.
 */
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { conversionFactor, convertedUnit } from '../../figures/convert';

/** Kilograms in one unit of the items that are sold by weight. */
export function packWeights(database: BooksDatabase): ReadonlyMap<string, number> {
  const packed = tuples<[item: string, quantity: number, unit: string]>(
    database,
    `SELECT item.id, packing.quantity, packing.unit
     FROM stock item JOIN packings packing ON packing.id = item.packing`,
  );
  // Items without a packing, or with one that converts to another unit, have no entry, so a lookup
  // gives undefined, not 0.
  return new Map(
    packed.flatMap(([item, quantity, unit]) =>
      convertedUnit({ quantity, unit }) === 'kg' ? [[item, conversionFactor({ quantity, unit })]] : [],
    ),
  );
}
