import { type BooksDatabase, row } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { compactCode, titleCaseItemName } from '@zarvo/values/item-name';
import { conversionFactor } from '../figures/convert';

export interface MergeableItem {
  id: string;
  name: string;
  /** What its opening stock is valued at, before GST. */
  price: number;
  /** As it was typed. */
  opening_price: number;
  /** At which the opening stock was bought. */
  gst_rate: number;
}

export interface ItemPair<Item = string> {
  /** The item that goes. */
  from: Item;
  into: Item;
}

interface StoredItem {
  id: string;
  entry_type: string;
  price: number;
  opening_price: number;
  gst_rate: number;
  product: string;
  label: string;
  quantity: number;
  unit: string;
}

const ITEM = `
  SELECT item.id, entry_type, coalesce(nullif(price, 0), purchase_price) AS price,
    price AS opening_price, coalesce(item.opening_gst_rate, product.gst_rate, 0) AS gst_rate,
     coalesce(product.name, '') AS product, coalesce(label, '') AS label, coalesce(quantity, 0) AS quantity, coalesce(unit, '') AS unit
  FROM stock item LEFT JOIN stock_groups product ON product.id = "group" LEFT JOIN packings ON packings.id = packing
  WHERE item.id = ?`;

/** The two items of a merge, if they may become one: a pack of one must be a pack of the other. */
export function mergeableItems(database: BooksDatabase, { from, into }: ItemPair): ItemPair<MergeableItem> {
  if (from === into) throw new Refusal(400, 'Choose two different items.');
  const [gone, kept] = [findItem(database, from), findItem(database, into)];
  const isSamePacking = compactCode(gone.label) === compactCode(kept.label);
  if (!isSamePacking || conversionFactor(gone) !== conversionFactor(kept)) {
    throw new Refusal(400, 'These packs have different sizes. Choose an item of the same size.');
  }
  return { from: mergeable(gone), into: mergeable(kept) };
}

function mergeable({ id, price, opening_price, gst_rate, product, label }: StoredItem): MergeableItem {
  return { id, price, opening_price, gst_rate, name: titleCaseItemName(product, label) };
}

function findItem(database: BooksDatabase, id: string): StoredItem {
  const item = row<StoredItem>(database, ITEM, id);
  if (!item) throw new Refusal(404, 'This item was deleted or merged meanwhile. Choose another.');
  if (item.entry_type !== 'ITEM') throw new Refusal(400, 'A charge cannot be merged.');
  return item;
}
