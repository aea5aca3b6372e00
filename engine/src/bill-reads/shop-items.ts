import { type Measure, measureOf } from '@zarvo/bill-model/bill-read/measures';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { besideWords, ownWords, type ProductWords, readPrintedName } from './printed-name';

interface StoredItem {
  id: string;
  product: string;
  name: string;
  company: string;
  technical: string;
  hsn: string;
  label: string;
  size: number;
  unit: string;
  pieces: number;
}

/** An item as printed lines are compared with it. What is worked out of texts is so only for the few that come near. */
export class ShopItem {
  readonly id: string;
  readonly hsn: string;
  readonly pieces: number;
  readonly #stored: StoredItem;
  #packs: Measure[] | undefined;

  constructor(
    stored: StoredItem,
    readonly product: ShopProduct,
  ) {
    this.id = stored.id;
    this.hsn = stored.hsn;
    this.pieces = stored.pieces;
    this.#stored = stored;
  }

  get name(): string {
    return this.product.name;
  }

  /** Its packing as the shop writes it. */
  get label(): string {
    return this.#stored.label;
  }

  /** What a pack holds; none for counted goods. */
  get pack(): Measure | undefined {
    return measureOf(this.#stored.size, this.#stored.unit);
  }

  /** All that bills may call its pack: a label such as 20X250GM tells of two. */
  get packs(): Measure[] {
    const { pack, product } = this;
    this.#packs ??= pack
      ? [pack, ...readPrintedName(this.#stored.label).measures]
      : readPrintedName(product.name).measures;
    return this.#packs;
  }
}

export class ShopProduct {
  readonly items: ShopItem[] = [];
  /** The words that name it. */
  readonly own: readonly string[];
  #words: ProductWords | undefined;

  constructor(
    readonly name: string,
    readonly company: string,
    readonly technical: string,
  ) {
    this.own = ownWords(name, technical);
  }

  get words(): ProductWords {
    const { own, name, company, technical } = this;
    this.#words ??= { own, beside: besideWords(name, technical, company) };
    return this.#words;
  }
}

export function readShopItems(database: BooksDatabase): {
  items: Map<string, ShopItem>;
  products: ShopProduct[];
} {
  const products = new Map<string, ShopProduct>();
  const items = new Map<string, ShopItem>();
  for (const stored of rows<StoredItem>(database, ITEMS)) {
    const product =
      products.get(stored.product) ?? new ShopProduct(stored.name, stored.company, stored.technical);
    products.set(stored.product, product);
    const item = new ShopItem(stored, product);
    product.items.push(item);
    items.set(item.id, item);
  }
  return { items, products: [...products.values()] };
}

const ITEMS = `
  SELECT item.id, item."group" AS product, product.name, product.hsn, item.pieces_per_case AS pieces,
    coalesce(company.name, '') AS company, coalesce(technical.name, '') AS technical,
    coalesce(packing.label, '') AS label, coalesce(packing.quantity, 0) AS size, coalesce(packing.unit, '') AS unit
  FROM stock item
  JOIN stock_groups product ON product.id = item."group"
  LEFT JOIN item_companies company ON company.id = product.company
  LEFT JOIN technical_names technical ON technical.id = product.technical_name
  LEFT JOIN packings packing ON packing.id = item.packing`;
