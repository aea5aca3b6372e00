import { countPacks, waysToCount } from '@zarvo/bill-model/bill-read/count-packs';
import type { ReadLine } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { PrintedLine } from '@zarvo/native-contract/control/bill-reads';
import type { BooksDatabase } from '@zarvo/service/database';
import { costComparison } from './last-costs';
import { NameIndex } from './name-index';
import { isNamed, mayHold, type PrintedName, readPrintedName } from './printed-name';
import { packFit, readPrintedPacks } from './printed-packs';
import { tiedItems, tiedWithPack } from './remembered-items';
import { readShopItems, type ShopItem, type ShopProduct } from './shop-items';
import { itemSpeller } from './spelled-items';
import type { ItemTie, Supplier } from './supplier';

const LEAST_LIKENESS = 0.4;
/** Products that are looked at closely for a line, and items that are offered for it. */
const MOST_PRODUCTS = 60;
const MOST_OFFERED = 8;

/** What speaks for an item that isn't sure, beside the likeness of its name, which is at most 1. */
const WORTH = {
  tied: 4,
  called: 2,
  ownWords: 0.5,
  same: 0.5,
  unknown: 0,
  other: -0.3,
  billed: 0.2,
  hsn: 0.1,
};

/** Finds the items that the lines of one supplier's bill are of. */
export function itemMatcher(
  database: BooksDatabase,
  { ties, billed }: Supplier,
): (line: PrintedLine) => ReadLine {
  const { items, products } = readShopItems(database);
  const index = indexNames(products, items, ties);
  const spelledAs = itemSpeller(products);
  const costs = costComparison(database);

  return line => {
    const printed = readPrintedName(line.description);
    const packs = readPrintedPacks(line, printed);
    const tied = tiedItems(line, ties, items);
    // Every product is asked: one is sure only where no other is called so.
    const called = products.filter(product => isCalled(product, printed));
    // A name that is printed, or was read, without its pack tells nothing between several of them.
    const known = new Set([...spelledAs(line), ...tiedWithPack(line, packs, tied)]);
    const left =
      known.size || tied.length
        ? [...known]
        : called
            .flatMap(({ items }) => (packs.measures.length || items.length === 1 ? items : []))
            .filter(item => packFit(line, packs, item) === 'same');

    const worths = productWorths(index, printed, called);
    const worthOf = (item: ShopItem) =>
      (worths.get(item.product) ?? 0) +
      WORTH[packFit(line, packs, item)] +
      (tied.includes(item) ? WORTH.tied : 0) +
      (billed.has(item.id) ? WORTH.billed : 0) +
      (line.hsn && item.hsn.startsWith(line.hsn.slice(0, 4)) ? WORTH.hsn : 0);
    const likely = [...new Set([...tied, ...[...worths.keys()].flatMap(({ items }) => items)])]
      .map(item => ({ item, worth: worthOf(item) }))
      .sort((a, b) => b.worth - a.worth)
      .map(({ item }) => item);

    const [only] = left.length === 1 ? left : [];
    const found = only ?? likely[0];
    const others = likely.filter(item => item !== found).slice(0, MOST_OFFERED);
    const counted = (way: PrintedLine): ReadLine => ({
      ...line,
      item_id: found?.id ?? '',
      alternatives: others.map(({ id }) => id),
      confidence: only ? 'high' : 'low',
      ...countPacks(way, found),
    });
    const match = waysToCount(line).map(counted).find(costs.isUsual) ?? counted(line);
    const isFar = only ? costs.doubt(match) : '';
    return isFar ? { ...match, confidence: 'low', note: `${line.note} ${isFar}`.trim() } : match;
  };
}

function isCalled(product: ShopProduct, printed: PrintedName): boolean {
  return product.own.every(word => mayHold(printed, word)) && isNamed(printed, product.words);
}

/** Of the products whose names are like the printed one. The words that are a product's own tell the most. */
function productWorths(
  index: NameIndex<ShopProduct>,
  printed: PrintedName,
  called: readonly ShopProduct[],
): Map<ShopProduct, number> {
  const worths = new Map(called.map(product => [product, WORTH.called]));
  for (const { entry, likeness } of index.near(printed.text, LEAST_LIKENESS, MOST_PRODUCTS)) {
    if (worths.has(entry)) continue;
    const held = entry.own.filter(word => printed.text.includes(word)).length / entry.own.length;
    worths.set(entry, likeness + WORTH.ownWords * held);
  }
  return worths;
}

/** By their own names, by what is in them, and by what the supplier has called them. */
function indexNames(
  products: readonly ShopProduct[],
  items: ReadonlyMap<string, ShopItem>,
  ties: readonly ItemTie[],
): NameIndex<ShopProduct> {
  const index = new NameIndex<ShopProduct>();
  for (const product of products) {
    index.add(product.name, product);
    // Other brands have the same in them.
    if (product.technical) index.add(product.technical, product, 0.6);
  }
  for (const { name, item } of ties) {
    const product = items.get(item)?.product;
    if (product) index.add(name, product);
  }
  return index;
}
