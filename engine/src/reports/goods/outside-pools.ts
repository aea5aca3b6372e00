import type { BooksDatabase } from '@zarvo/service/database';
import { counted, firstNames } from '@zarvo/values/format';
import { units } from '../../figures/amounts';
import { itemsByName, type NamedItem } from '../../figures/items-by-name';
import { outsidePools, type PoolFigures } from '../../figures/pool-period';
import type { Period } from '../../figures/year-bounds';

/** What registers of one pool leave out of a category, or of all goods. */
export function stockOutsidePools(
  database: BooksDatabase,
  period: Period,
  category: string | undefined,
): string[] {
  const items = itemsByName(database).filter(item => !category || item.category === category);
  return notInPools(items, outsidePools(database, period.end));
}

/**
 * The names of items with stock in no pool: without this remark, that stock would be missing from both statements
 * unnoticed.
 */
export function notInPools(
  items: readonly Readonly<NamedItem>[],
  pools: readonly Pick<PoolFigures, 'item' | 'pool' | 'closing'>[],
): string[] {
  const left = new Map(pools.flatMap(row => (row.pool === '' ? [[row.item, row.closing]] : [])));
  const named = items.flatMap(({ id, name }) => {
    const quantity = left.get(id);
    return quantity ? `${name} (${counted(units(quantity), 'unit')})` : [];
  });
  if (!named.length) return [];
  return [
    `Stock that is in neither pool is not counted here: ${firstNames(named, 'item')}. Assign it in Stock Transfer / Godowns (3 J), under “Stock locations”.`,
  ];
}
