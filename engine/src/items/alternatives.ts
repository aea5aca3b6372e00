/*
 * Finds what can be sold in the place of an item. The ingredients of its technical name are first
 * compared with those of all the others, which gives the related names; one query then fetches the
 * items of the same group or of a related name, and each gets its kind of match before they are
 * sorted.
 */
import type { ItemAlternative } from '@zarvo/native-contract/books/items/items';
import { type BooksDatabase, row, rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { activeKey } from '@zarvo/values/actives';
import { titleCaseItemName } from '@zarvo/values/item-name';
import { compareText } from '@zarvo/values/text-order';
import { SALE_PRICE } from '../figures/sale-price';
import { statedIngredients } from '../item-names/technical-names';

type Match = Pick<ItemAlternative, 'match' | 'shared'>;

/**
 * The order is the ranking: the sort compares positions in this list.
 */
const MATCHES = ['pack', 'same', 'actives', 'shares'] as const satisfies ItemAlternative['match'][];

/**
 * The left join still finds an item that has no group. Both columns are then null, and it gets an
 * empty list instead of a refusal.
 */
const ITEM = `
  SELECT "group", technical_name AS technical
  FROM stock LEFT JOIN stock_groups ON stock_groups.id = "group" WHERE stock.id = ?`;

/**
 * The related ids come as one JSON array, so the statement stays the same for any number of them.
 * total() gives 0 for an item without moves, where sum() would give null.
 */
const CANDIDATES = `
  SELECT item.id, item."group", product.technical_name AS technical, product.name AS product,
    coalesce(packing.label, '') AS label, coalesce(company.name, '') AS company_name,
    coalesce(named.name, '') AS technical_name, item.mrp, ${SALE_PRICE} AS sale_price,
    (SELECT total(quantity) FROM stock_moves WHERE stock_moves.item = item.id) / 1000 AS quantity_on_hand
  FROM stock item
  JOIN stock_groups product ON product.id = item."group"
  LEFT JOIN packings packing ON packing.id = item.packing
  LEFT JOIN item_companies company ON company.id = product.company
  LEFT JOIN technical_names named ON named.id = product.technical_name
  WHERE item.id <> @id
    AND (product.id = @group OR product.technical_name IN (SELECT value FROM json_each(@technicals)))`;

interface Candidate extends Omit<ItemAlternative, 'name' | keyof Match> {
  group: string;
  technical: string | null;
  product: string;
  label: string;
}

/** What can stand in for an item: the closest kind first, in each kind what is in stock, then by name. */
export function listAlternatives(database: BooksDatabase, id: string): ItemAlternative[] {
  const item = row<{ group: string; technical: string | null }>(database, ITEM, id);
  if (!item) throw new Refusal(404, 'This item was deleted or merged meanwhile. Choose another.');
  const related = relatedNames(database, item.technical);
  const found = rows<Candidate>(database, CANDIDATES, {
    id,
    group: item.group,
    technicals: JSON.stringify([...related.keys()]),
  });
  const otherPacking: Match = { match: 'pack', shared: [] };
  // The group is checked first, because another packing has the item's own technical name too and
  // would otherwise count as 'same'.
  return found
    .map(({ group, technical, product, label, ...row }) => ({
      ...row,
      name: titleCaseItemName(product, label),
      ...((group !== item.group && related.get(technical ?? '')) || otherPacking),
    }))
    .sort(
      (a, b) =>
        MATCHES.indexOf(a.match) - MATCHES.indexOf(b.match) ||
        Number(b.quantity_on_hand > 0) - Number(a.quantity_on_hand > 0) ||
        compareText(a.name, b.name),
    );
}

/** The technical names with an active ingredient of this one, and how near each is. */
function relatedNames(database: BooksDatabase, technical: string | null): Map<string, Match> {
  const related = new Map<string, Match>();
  if (!technical) return related;
  const names = statedIngredients(database);
  // Keyed by the levelled form but keeping the spelling of this item's name, which is the one that
  // the shared actives are shown in.
  const own = new Map(names.get(technical)?.ingredients.map(active => [activeKey(active), active]));
  for (const [id, { ingredients }] of names) {
    const keys = new Set(ingredients.map(activeKey));
    const shared = [...own].filter(([key]) => keys.has(key)).map(([, active]) => active);
    // The name itself is related even if it has no ingredients; others need at least one in
    // common.
    if (id === technical) related.set(id, { match: 'same', shared });
    else if (shared.length > 0) {
      // All three sizes must agree. With two own actives, a name with the same two gives 2, 2, 2
      // and is 'actives'; one that adds a third gives 2, 2, 3 and only 'shares'.
      const isEqual = shared.length === own.size && own.size === keys.size;
      related.set(id, { match: isEqual ? 'actives' : 'shares', shared });
    }
  }
  return related;
}
