import { type Measure, measureOf } from '@zarvo/bill-model/bill-read/measures';
import type { ReadLine } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { PrintedLine } from '@zarvo/native-contract/control/bill-reads';
import type { BooksDatabase } from '@zarvo/service/database';
import { countPacks } from './count-packs';
import { asPhotographed, NameIndex } from './name-index';
import { isNamed, mayHold, type PrintedName, readPrintedName } from './printed-name';
import { readShopItems, type ShopItem, type ShopProduct } from './shop-items';
import { type ItemTie, printedKey, type Supplier } from './supplier';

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

  return line => {
    const printed = readPrintedName(line.description);
    const inColumn = readPrintedName(line.printed_pack).measures;
    const packs = inColumn.length ? inColumn : printed.measures;
    const tied = tiedItems(line, ties, items);
    // Every product is asked: one is sure only where no other is called so.
    const called = products.filter(product => isCalled(product, printed));
    const left = tied.length
      ? packedAs(tied, inColumn)
      : called.flatMap(({ items }) => items).filter(item => packFit(line, packs, item) === 'same');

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
    return {
      ...line,
      item_id: found?.id ?? '',
      alternatives: others.map(({ id }) => id),
      confidence: only ? 'high' : 'low',
      ...countPacks(line, found),
    };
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

/** What earlier bills of the supplier called so. A code and a name together say more than either. */
function tiedItems(
  line: PrintedLine,
  ties: readonly ItemTie[],
  items: ReadonlyMap<string, ShopItem>,
): ShopItem[] {
  const [name, code] = [printedKey(line.description), printedKey(line.product_code)];
  const byName = name ? tiesNamed(name, ties) : [];
  const byCode = ties.filter(tie => code && tie.code === code);
  const byBoth = byName.filter(tie => byCode.includes(tie));
  const found = byBoth.length ? byBoth : [...byName, ...byCode];
  return [...new Set(found.map(({ item }) => item))].flatMap(id => items.get(id) ?? []);
}

/** One photo's "5LTR" is another's "51TR". */
function tiesNamed(name: string, ties: readonly ItemTie[]): ItemTie[] {
  const exact = ties.filter(tie => tie.name === name);
  const alike = asPhotographed(name);
  return exact.length ? exact : ties.filter(tie => asPhotographed(tie.name) === alike);
}

/** Where a column of its own has the pack, one name stands for every packing of the product. */
function packedAs(tied: ShopItem[], inColumn: readonly Measure[]): ShopItem[] {
  if (inColumn.length === 0) return tied;
  const fitting = tied.filter(item => isPacked(item, inColumn));
  if (fitting.length) return fitting;
  const packings = new Set(tied.flatMap(({ product }) => product.items));
  return [...packings].filter(item => isPacked(item, inColumn));
}

type PackFit = 'same' | 'other' | 'unknown';

/** Whether the bill says that a pack holds what one of the item does. */
function packFit(line: PrintedLine, packs: readonly Measure[], item: ShopItem): PackFit {
  if (packs.length) {
    if (isPacked(item, packs)) return 'same';
    return item.pack ? 'other' : 'unknown';
  }
  if (!item.pack) return 'same';
  const billed = measureOf(line.printed_quantity, line.printed_unit);
  if (billed?.measure !== item.pack.measure) return 'unknown';
  return Number.isInteger(countPacks(line, item).units) ? 'same' : 'other';
}

function isPacked({ packs }: ShopItem, printed: readonly Measure[]): boolean {
  return packs.some(pack =>
    printed.some(
      ({ measure, amount }) =>
        measure === pack.measure && Math.abs(amount - pack.amount) <= pack.amount / 100,
    ),
  );
}
